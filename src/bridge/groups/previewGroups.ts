import type { PageTransport } from '@shell/pageTransport'
import { assertString } from '../checks/arguments'
import { isBoolean, isFilledText } from '../checks/payloads'
import { isAskedStart, isConcernChoice } from '../checks/plannedStart'
import { isPrintJobReport } from '../checks/printJobReport'
import { assertPreviewSnapshot } from '../checks/previewSnapshot'
import { answerWhenDone, type RequestMain } from '../mainProcess'
import type {
  ConcernChoice,
  PlannedStart,
  PreviewSnapshot,
  PreviewUpdateFailure,
  ShownConcern,
} from '../records'
import {
  assertCallback,
  separateEvent,
  sharedEvent,
  withReplay,
  type Cancel,
} from '../subscriptions'

const SNAPSHOT_MESSAGES = { notRecord: '预览数据必须是对象', invalid: '预览数据缺少有效字段' }

/** The main window tells the preview window what its document holds. */
export function createDesignerGroup(request: RequestMain) {
  return {
    async notifySheetChanged(snapshot: PreviewSnapshot) {
      assertPreviewSnapshot(snapshot, SNAPSHOT_MESSAGES)
      await request('designer:sheetChanged', snapshot)
    },
  }
}

export function createPreviewGroup(request: RequestMain, transport: PageTransport) {
  return {
    onPrintingChanged: separateEvent(transport, 'preview:onPrintingChanged', isBoolean),
    onJobResult: sharedEvent(transport, 'preview:onJobResult', isPrintJobReport),
    async locateRow(rowId: string) {
      assertString(rowId, 'rowId')
      await request('preview:locateRow', rowId)
    },
    onLocateRow: sharedEvent(transport, 'preview:onLocateRow', isFilledText),
    async findConcerns(start: PlannedStart) {
      return request('preview:findConcerns', start)
    },
    /** The answer is for the user of the preview window, before its job begins. */
    onConcernsWanted(find: (start: PlannedStart) => Promise<readonly ShownConcern[]>): Cancel {
      assertCallback(find)
      return transport.listen('preview:onConcernsWanted', (asked) => {
        if (isAskedStart(asked)) answerWhenDone(request, asked.id, find(asked.start))
      })
    },
    async chooseAction(choice: ConcernChoice) {
      await request('preview:chooseAction', choice)
    },
    onActionChosen: sharedEvent(transport, 'preview:onActionChosen', isConcernChoice),
    /**
     * No job begins in the preview window before the promise settles. Its answer is why none may
     * begin, or null.
     */
    onUpdateWanted(update: () => Promise<PreviewUpdateFailure | null>): Cancel {
      assertCallback(update)
      return transport.listen('preview:onUpdateWanted', (id) => {
        if (typeof id === 'number') answerWhenDone(request, id, update())
      })
    },
    onDataChanged: withReplay(sharedEvent(transport, 'window:onDataChanged', isRelayedSnapshot)),
  }
}

/** The main process tested the snapshot when it took it from the main window. */
function isRelayedSnapshot(_payload: unknown): _payload is PreviewSnapshot {
  return true
}
