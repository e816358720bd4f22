import type { LogService } from '../log/logService'
import { assertString } from './argumentChecks'
import type { RequestRegistry } from './requestRegistry'
import { sendEvent } from './sendEvent'
import type { KnownWindows, SenderRules } from './senderRules'

interface RelayServices {
  windows: KnownWindows
  log: Pick<LogService, 'warn'>
  senders: SenderRules
}

/** The two windows never talk to each other directly. */
export function registerPreviewRelayHandlers(
  registry: RequestRegistry,
  { windows, log, senders }: RelayServices,
): void {
  registry.handle('preview:locateRow', (sender, rowId) => {
    if (!senders.isPreview(sender)) {
      log.warn('非预览窗口尝试定位表格行，已拒绝')
      throw new Error('仅预览窗口可请求定位表格行')
    }
    assertString(rowId, 'rowId')
    const mainWindow = windows.getMainWindow()
    if (!mainWindow) return
    sendEvent(mainWindow, 'preview:onLocateRow', rowId)
    mainWindow.show()
    mainWindow.focus()
  })
}
