import { assertPreviewPrintJobResult } from '@bridge/checks/previewPrintJobResult'
import type { RequestSender } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import { assertString } from './argumentChecks'
import type { PreviewPrintWatch } from './previewPrintWatch'
import type { RequestRegistry } from './requestRegistry'
import { sendEvent } from './sendEvent'
import type { KnownWindows, SenderRules } from './senderRules'

interface RelayServices {
  windows: KnownWindows
  log: Pick<LogService, 'warn'>
  senders: SenderRules
  previewPrints: PreviewPrintWatch
}

const JOB_RESULT_MESSAGES = {
  notRecord: '参数 previewPrintJobResult 必须是对象',
  invalid: '参数 previewPrintJobResult 缺少有效字段',
}

/** The two windows never talk to each other directly. */
export function registerPreviewRelayHandlers(
  registry: RequestRegistry,
  { windows, log, senders, previewPrints }: RelayServices,
): void {
  function assertPreview(sender: RequestSender, refusal: { logged: string; thrown: string }): void {
    if (senders.isPreview(sender)) return
    log.warn(refusal.logged)
    throw new Error(refusal.thrown)
  }

  registry.handle('preview:jobResult', (sender, result) => {
    assertPreview(sender, {
      logged: '非预览窗口尝试回传打印结果，已拒绝',
      thrown: '仅预览窗口可回传打印结果',
    })
    assertPreviewPrintJobResult(result, JOB_RESULT_MESSAGES)
    const mainWindow = windows.getMainWindow()
    if (!mainWindow) {
      log.warn('主窗口不存在，预览打印结果已丢弃', { jobId: result.jobId })
      return
    }
    sendEvent(mainWindow, 'preview:onJobResult', result)
    previewPrints.finishPreviewPrinting(sender.window)
  })

  registry.handle('preview:locateRow', (sender, rowId) => {
    assertPreview(sender, {
      logged: '非预览窗口尝试定位表格行，已拒绝',
      thrown: '仅预览窗口可请求定位表格行',
    })
    assertString(rowId, 'rowId')
    const mainWindow = windows.getMainWindow()
    if (!mainWindow) return
    sendEvent(mainWindow, 'preview:onLocateRow', rowId)
    mainWindow.show()
    mainWindow.focus()
  })
}
