import type { PageTransport } from '@shell/pageTransport'
import { assertString } from '../checks/arguments'
import { isBoolean, isFilledText } from '../checks/payloads'
import { isPrintJobReport } from '../checks/printJobReport'
import { assertPreviewSnapshot } from '../checks/previewSnapshot'
import { answerWhenDone, type RequestMain } from '../mainProcess'
import type { PreviewSnapshot } from '../records'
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
    /** No job begins in the preview window before the promise settles. */
    onUpdateWanted(update: () => Promise<void>): Cancel {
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
