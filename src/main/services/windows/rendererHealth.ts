import type { MessageBoxOptions, ShellDialogs, ShellWindow } from '@shell/desktopShell'
import type { LogService } from '../log/logService'

const rendererHealthTexts = {
  goneTitle: '界面出错了',
  goneMessage: '软件界面意外关闭了。',
  goneDetail: '已经保存的工程不受影响；没来得及保存的修改，重新载入后会提示从自动保存里恢复。',
  reload: '重新载入',
  quit: '关闭软件',
  hungTitle: '界面没有响应',
  hungMessage: '软件界面暂时没有响应。',
  hungDetail:
    '可能正在处理很大的表格，可以再等一会儿。选择关闭软件的话，没保存的修改下次打开时会提示从自动保存里恢复。',
  wait: '继续等待',
}

const QUIT = 1
/** A page that hangs also holds back the click on its window's close button: we never see it. */
const ASK_AGAIN_MS = 15_000

const goneBox: MessageBoxOptions = {
  type: 'error',
  title: rendererHealthTexts.goneTitle,
  message: rendererHealthTexts.goneMessage,
  detail: rendererHealthTexts.goneDetail,
  buttons: [rendererHealthTexts.reload, rendererHealthTexts.quit],
  defaultButton: 0,
  cancelButton: QUIT,
}

const hungBox: MessageBoxOptions = {
  type: 'warning',
  title: rendererHealthTexts.hungTitle,
  message: rendererHealthTexts.hungMessage,
  detail: rendererHealthTexts.hungDetail,
  buttons: [rendererHealthTexts.wait, rendererHealthTexts.quit],
  defaultButton: 0,
  cancelButton: 0,
}

export interface HealthServices {
  dialogs: Pick<ShellDialogs, 'showMessage'>
  log: LogService
  /** The page can no longer answer: neither closes nor files may wait for it. */
  releasePage: () => void
}

/** Asks the user what to do when the page crashes or hangs, one question at a time. */
export function watchRendererHealth(
  window: ShellWindow,
  { dialogs, log, releasePage }: HealthServices,
) {
  let isAsking = false
  let isHung = false
  let askAgain: NodeJS.Timeout | undefined

  async function ask(box: MessageBoxOptions): Promise<number | null> {
    if (isAsking || window.isDestroyed()) return null
    isAsking = true
    try {
      return await dialogs.showMessage(box, window)
    } finally {
      isAsking = false
    }
  }

  window.on('pageGone', async ({ reason, exitCode }) => {
    forgetHang()
    if (!isAbnormalExit(reason)) return
    log.error('界面进程异常退出', { reason, exitCode })
    releasePage()
    try {
      const answer = await ask(goneBox)
      if (answer === null || window.isDestroyed()) return
      if (answer === QUIT) window.destroy()
      else window.reload()
    } catch (error) {
      log.error('崩溃提示框打开失败', error instanceof Error ? error.message : String(error))
      // Without its window the program would go on unseen and hold its data folder.
      window.destroy()
    }
  })

  async function askAboutHang() {
    clearTimeout(askAgain)
    const answer = await ask(hungBox).catch(() => hungBox.cancelButton)
    if (answer === null || window.isDestroyed()) return
    if (answer === QUIT) {
      log.warn('用户在界面无响应时选择关闭软件')
      releasePage()
      window.destroy()
    } else if (isHung) askAgain = setTimeout(askAboutHang, ASK_AGAIN_MS)
  }

  function forgetHang() {
    isHung = false
    clearTimeout(askAgain)
  }

  window.on('unresponsive', () => {
    log.warn('界面没有响应')
    isHung = true
    void askAboutHang()
  })
  window.on('closing', () => {
    if (isHung) void askAboutHang()
  })
  window.on('responsive', () => {
    forgetHang()
    log.info('界面恢复响应')
  })
  window.on('closed', forgetHang)
}

function isAbnormalExit(reason: string): boolean {
  return reason !== 'clean-exit'
}
