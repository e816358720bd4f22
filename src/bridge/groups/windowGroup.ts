/*
 * Builds the functions with which a page steers the program's windows, merged from three sources:
 * the life of the open project, the questions put to the user, and the plain window commands.
 * Requests go out to the main process, while the `on…` functions listen for what it sends. One of
 * these events, the settle request, expects an answer, which goes back under the number that came
 * with it.
 */
import type { PageTransport } from '@shell/pageTransport'
import {
  assertBoolean,
  assertEditCommand,
  assertPositiveNumber,
  assertString,
  assertWindowName,
} from '../checks/arguments'
import { isAssociatedOpenRequest, isSettleRequest } from '../checks/payloads'
import { answerWhenDone, type RequestMain } from '../mainProcess'
import type { EditCommand, WindowName } from '../records'
import { assertCallback, separateEvent, type Cancel } from '../subscriptions'

export function createWindowGroup(request: RequestMain, transport: PageTransport) {
  return {
    ...projectLifecycle(request, transport),
    ...questions(request),

    openPreview: () => request('window:openPreview'),
    isPreviewOpen: () => request('window:isPreviewOpen'),
    // Shares its channel with `close`; the name is fixed here, so there is nothing to check.
    closePreview: () => request('window:close', 'preview'),
    async close(name: WindowName) {
      assertWindowName(name)
      await request('window:close', name)
    },
    async edit(command: EditCommand) {
      assertEditCommand(command)
      await request('window:edit', command)
    },
  }
}

function projectLifecycle(request: RequestMain, transport: PageTransport) {
  return {
    async setProjectTitle(fileName: string, isDirty: boolean) {
      assertString(fileName, 'fileName')
      assertBoolean(isDirty, 'isDirty')
      await request('window:setProjectTitle', fileName, isDirty)
    },
    async takeOpenFileRequest() {
      const answer = await request('window:takeOpenFileRequest')
      // An answer that is no well-formed open request counts as none, so the caller has only null
      // to handle.
      return isAssociatedOpenRequest(answer) ? answer : null
    },
    projectReady: () => request('window:projectReady'),
    completeClose: () => request('window:completeClose'),
    onCloseRequested(callback: () => void): Cancel {
      assertCallback(callback)
      // The wrapper keeps the event's payload from the callback, which is called without
      // arguments. The returned function ends this listener.
      return transport.listen('window:closeRequested', () => callback())
    },
    onSettleRequested(settle: (endsJobs: boolean) => Promise<void>): Cancel {
      assertCallback(settle)
      return transport.listen('window:settleRequested', (asked) => {
        // A malformed request is dropped without an answer. For a request with id 7,
        // `window:answered` is sent with 7 and true once the promise of `settle` resolves, or with
        // 7 and false if it rejects. `settle` must therefore return a promise that stays open
        // until its work is really done.
        if (isSettleRequest(asked)) answerWhenDone(request, asked.id, settle(asked.endsJobs))
      })
    },
    onOpenFileRequested: separateEvent(
      transport,
      'window:openFileRequested',
      isAssociatedOpenRequest,
    ),
  }
}

/** Native boxes that belong to the main window. */
function questions(request: RequestMain) {
  return {
    confirmSave: (unsavedPieces?: number) => request('window:confirmSave', unsavedPieces),
    confirmRecovery: () => request('window:confirmRecovery'),
    /** All sizes in millimetres. */
    async confirmTemplateLabelSize(
      currentWidth: number,
      currentHeight: number,
      importedWidth: number,
      importedHeight: number,
    ) {
      // All four sizes must pass before the box is asked for. Each goes with its own name, so that
      // the check can tell which one was wrong.
      assertPositiveNumber(currentWidth, 'currentWidth')
      assertPositiveNumber(currentHeight, 'currentHeight')
      assertPositiveNumber(importedWidth, 'importedWidth')
      assertPositiveNumber(importedHeight, 'importedHeight')
      return request(
        'window:confirmTemplateLabelSize',
        currentWidth,
        currentHeight,
        importedWidth,
        importedHeight,
      )
    },
  }
}
