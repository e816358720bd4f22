import type { MessageBoxOptions, ShellApp, ShellDialogs, ShellWindow } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import { sendEvent } from '../requests/sendEvent'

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

interface HealthServices {
  app: Pick<ShellApp, 'once' | 'off'>
  dialogs: Pick<ShellDialogs, 'showMessage'>
  log: LogService
  /** One that is still loading has no cells to type into. */
  isPageReady: () => boolean
  /** The page can no longer answer: neither closes nor files may wait for it. */
  releasePage: () => void
}

interface Hang {
  /** Takes the question away. */
  readonly over: AbortController
  readonly releaseInput: () => void
}

/** Asks the user what to do when the page crashes or hangs, one question at a time. */
export function watchRendererHealth(
  window: ShellWindow,
  { app, dialogs, log, isPageReady, releasePage }: HealthServices,
) {
  let open: Promise<number> | null = null
  let hang: Hang | null = null
  let askAgain: NodeJS.Timeout | undefined
  const waitingForNotice = new Set<() => void>()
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
    endHang()()
    if (!isAbnormalExit(reason)) return
    log.error('界面进程异常退出', { reason, exitCode })
    releasePage()
    try {
      // The question about a hang is on its way out.
      if (open) await open.catch(() => {})
      const answer = await ask(goneBox)
      if (answer === null || window.isDestroyed()) return
      if (answer === QUIT) window.destroy()
      else window.reload()
    } catch (error) {
      log.error('崩溃提示框打开失败', error)
      // Without its window the program would go on unseen and hold its data folder.
      window.destroy()
    }
  })

  /** Null: another question is still open. */
  async function askAboutHang() {
    const asked = hang
    const answer = await ask(hungBox, asked?.over.signal).catch(() => hungBox.cancelButton)
    // The page may have come first, and what the user answers then is about nothing.
    if (!asked || hang !== asked || window.isDestroyed()) return
    clearTimeout(askAgain)
    if (answer === QUIT) {
      log.warn('用户在界面无响应时选择关闭软件')
      releasePage()
      window.destroy()
    } else askAgain = setTimeout(askAboutHang, ASK_AGAIN_MS)
  }

  /** Answers how to give the page its input back. */
  function endHang(): () => void {
    const ended = hang
    hang = null
    clearTimeout(askAgain)
    ended?.over.abort()
    return () => ended?.releaseInput()
  }

  /**
   * Whoever scans on without looking up would fill the cells of the codes that were lost. On a slow
   * computer the page may have minutes of earlier ones to take in first.
   */
  async function tellKeysLost() {
    if (!isPageReady()) return
    const shown = new Promise<void>((resolve) => void waitingForNotice.add(resolve))
    sendEvent(window, 'window:keysLost', undefined)
    await shown
  }

  function noteKeysLostShown() {
    waitingForNotice.forEach((goOn) => goOn())
    waitingForNotice.clear()
  }

  window.on('unresponsive', () => {
    log.warn('界面没有响应')
    // The question takes the keyboard. What the page would get after it belongs elsewhere.
    hang ??= { over: new AbortController(), releaseInput: window.holdInput() }
    void askAboutHang()
  })
  window.on('closing', () => {
    if (hang) void askAboutHang()
  })
  window.on('responsive', async () => {
    log.info('界面恢复响应')
    const releaseInput = endHang()
    await tellKeysLost()
    releaseInput()
  })
  window.on('unloaded', noteKeysLostShown)
  window.on('closed', endHang)

  return { noteKeysLostShown }
}

function isAbnormalExit(reason: string): boolean {
  return reason !== 'clean-exit'
}
