import { platform } from 'node:os'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import type { Program } from '../program'
import { registerHandlers } from '../requests/registerHandlers'
import { waitAtMost } from '../waitAtMost'
import { showSplash } from '../windows/splash'
import type { FatalErrors } from './fatalErrors'

/** The system waits no longer, and a folder on the network may never answer. */
const LAST_SAVE_LIMIT_MS = 10_000

/**
 * Runs once, when windows can be opened. Whatever it throws ends the program with a report.
 * Answers how to bring up the main window later.
 */
export function bootstrap(program: Program, fatalErrors: FatalErrors): () => void {
  const { shell, log, autosave, updates } = program
  const { app } = shell
  fatalErrors.recordBootStep('app-ready')
  app.setModelId(brand.appId)
  registerHandlers(program)

  app.on('dialogFailed', (reason) => log.error('系统对话框打开失败，改用内置对话框', reason))
  app.on('activate', () => {
    if (shell.windows().length === 0) launchMainWindow(program, fatalErrors)
  })
  app.on('sessionEnding', () => {
    log.info('系统会话结束，保存备份后退出')
    void saveWork(program).finally(() => app.exit(0))
  })
  app.on('allWindowsClosed', async () => {
    await autosave.writeLive()
    // Somebody has started the program again meanwhile.
    if (shell.windows().length > 0) return
    log.info('全部窗口已关闭，退出应用')
    if (updates.shouldInstallOnQuit()) void updates.quitAndInstall()
    else app.quit()
  })
  launchMainWindow(program, fatalErrors)
  // Its code is read while the browser is busy with the window.
  program.cloud().catch((error) => log.error('启动专业版云端失败', error))
  log.info('应用启动', { version: app.version, platform: platform() })
  return () => showMainWindow(program, fatalErrors)
}

/** For an end that nobody can refuse, whether the page can still answer or not. */
async function saveWork({ autosave, files, windows }: Program) {
  await windows.settleWork({ endsJobs: true })
  await autosave.writeLive()
  await waitAtMost(LAST_SAVE_LIMIT_MS, files.lastSaveDone())
}

/** An export may have outlived the main window: whoever then opens a file gets another one. */
function showMainWindow(program: Program, fatalErrors: FatalErrors) {
  const { getMainWindow, isMainWindowClosing } = program.windows
  const window = getMainWindow()
  if (!window) return launchMainWindow(program, fatalErrors)
  // Its page takes no more files.
  if (isMainWindowClosing()) {
    window.once('closed', () => showMainWindow(program, fatalErrors))
    return
  }
  if (window.isMinimized()) window.restore()
  window.focus()
}

function launchMainWindow(program: Program, fatalErrors: FatalErrors) {
  const { shell, windows, printWindows, updates } = program
  fatalErrors.recordBootStep('创建主窗口')
  const splash = showSplash(shell, brand.splash, scene.appTitle, scene.startingHint)
  const window = windows.createMainWindow()
  fatalErrors.recordBootStep('加载渲染层')
  window.once('closed', () => {
    closeChildWindows(program)
    splash?.dismiss()
  })
  window.once('firstShown', () => {
    splash?.dismiss()
    fatalErrors.recordBootStep('主窗口已显示')
    fatalErrors.markBootCompleted(() => saveWork(program))
    updates.start()
    printWindows.scheduleWarmUp(printWindows.warmUpPreferredPrintWindow)
  })
}

/** Anything left open would keep the program alive without a main window. */
function closeChildWindows({ windows, printWindows }: Program) {
  windows.closePreviewWindow()
  printWindows.disposePrintWindows()
}
