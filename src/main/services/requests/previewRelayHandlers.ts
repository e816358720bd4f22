import { isConcernChoice, isPlannedStart } from '@bridge/checks/plannedStart'
import type { EventChannel, Events } from '@bridge/contract'
import type { RequestSender } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import type { AppWindows } from '../windows/windowContract'
import { assertString } from './argumentChecks'
import type { RequestRegistry } from './requestRegistry'
import { sendEvent } from './sendEvent'
import type { SenderRules } from './senderRules'

interface RelayServices {
  windows: Pick<AppWindows, 'getMainWindow' | 'findConcerns' | 'closePreviewWindow'>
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
    showMainWindow('preview:onLocateRow', rowId)
  })

  registry.handle('preview:findConcerns', (sender, start) => {
    assertPreview(sender)
    if (!isPlannedStart(start)) throw new TypeError('待打印的内容缺少有效字段')
    return windows.findConcerns(start)
  })
  registry.handle('preview:chooseAction', (sender, choice) => {
    assertPreview(sender)
    if (!isConcernChoice(choice)) throw new TypeError('选择的处理办法缺少有效字段')
    // This comes before the main window hears of it, which may open another.
    windows.closePreviewWindow()
    showMainWindow('preview:onActionChosen', choice)
  })

  function showMainWindow<C extends EventChannel>(channel: C, payload: Events[C]): void {
    const mainWindow = windows.getMainWindow()
    sendEvent(mainWindow, channel, payload)
    mainWindow?.show()
    mainWindow?.focus()
  }

  function assertPreview(sender: RequestSender): void {
    if (!senders.isPreview(sender)) throw new Error('仅预览窗口可使用此功能')
  }
}
