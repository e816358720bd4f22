import type { MessageBoxOptions, ShellApp, ShellDialogs, ShellWindow } from '@shell/desktopShell'
import type { LogService } from '../log/logService'

const QUIT = 1
/** A page that hangs also holds back the click on its window's close button: we never see it. */
const ASK_AGAIN_MS = 15_000

const goneBox: MessageBoxOptions = {
  type: 'error',
  title: '界面出错了',
  message: '软件界面意外关闭了。',
  detail: '已经保存的工程不受影响；没来得及保存的修改，重新载入后会提示从自动保存里恢复。',
  buttons: ['重新载入', '关闭软件'],
  defaultButton: 0,
  cancelButton: QUIT,
}

const hungBox: MessageBoxOptions = {
  type: 'warning',
  title: '界面没有响应',
  message: '软件界面暂时没有响应。',
  detail:
    '可能正在处理很大的表格，可以再等一会儿。选择关闭软件的话，没保存的修改下次打开时会提示从自动保存里恢复。',
  buttons: ['继续等待', '关闭软件'],
  defaultButton: 0,
  cancelButton: 0,
}

interface HealthServices {
  app: Pick<ShellApp, 'once' | 'off'>
  dialogs: Pick<ShellDialogs, 'showMessage'>
  log: LogService
  /** The page can no longer answer: neither closes nor files may wait for it. */
  releasePage: () => void
  /** The next start goes without the file of the page that failed. */
  forgetFile: () => Promise<void>
}

/** Asks the user what to do when the page crashes or hangs, one question at a time. */
export function watchRendererHealth(
  window: ShellWindow,
  { app, dialogs, log, releasePage, forgetFile }: HealthServices,
): void {
  let open: Promise<number> | null = null
  /** Takes the question away when the hang is over. */
  let hang: AbortController | null = null
  let askAgain: NodeJS.Timeout | undefined
  /** The system ends the browser too, and that is no crash. */
  let isSessionEnding = false
  const noteSessionEnd = () => void (isSessionEnding = true)
  app.once('sessionEnding', noteSessionEnd)
  window.once('closed', () => app.off('sessionEnding', noteSessionEnd))

  async function ask(box: MessageBoxOptions, withdrawn?: AbortSignal): Promise<number | null> {
    if (open || isSessionEnding || window.isDestroyed()) return null
    try {
      return await (open = dialogs.showMessage(box, window, withdrawn))
    } finally {
      open = null
    }
  }

  window.on('pageGone', async ({ reason, exitCode }) => {
    endHang()
    if (reason === 'clean-exit') return
    log.error('界面进程异常退出', { reason, exitCode })
    releasePage()
    try {
      // The question about a hang is on its way out.
      if (open) await open.catch(() => {})
      const answer = await ask(goneBox)
      if (answer === null || window.isDestroyed()) return
      if (answer === QUIT) await quit()
      else window.reload()
    } catch (error) {
      log.error('崩溃提示框打开失败', error)
      // Without its window the program would go on unseen and hold its data folder.
      window.destroy()
    }
  })

  async function quit() {
    // The end of a session closes the question, too, and nobody has answered it.
    if (!isSessionEnding) {
      await forgetFile().catch((error) => log.error('忘记上次打开的文件失败', error))
    }
    window.destroy()
  }

  /** Null: another question is still open. */
  async function askAboutHang() {
    const asked = hang
    const answer = await ask(hungBox, asked?.signal).catch(() => hungBox.cancelButton)
    // The page may have come first, and what the user answers then is about nothing.
    if (!asked || hang !== asked || window.isDestroyed()) return
    clearTimeout(askAgain)
    if (answer === QUIT) {
      log.warn('用户在界面无响应时选择关闭软件')
      releasePage()
      await quit()
    } else askAgain = setTimeout(askAboutHang, ASK_AGAIN_MS)
  }

  function endHang(): void {
    const ended = hang
    hang = null
    clearTimeout(askAgain)
    ended?.abort()
  }

  window.on('unresponsive', () => {
    log.warn('界面没有响应')
    hang ??= new AbortController()
    void askAboutHang()
  })
  window.on('closing', () => {
    if (hang) void askAboutHang()
  })
  window.on('responsive', () => {
    log.info('界面恢复响应')
    endHang()
  })
  window.on('closed', endHang)
}
