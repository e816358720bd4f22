import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { Program } from '@main/services/program'
import type { ShellWindow } from '@shell/desktopShell'

/** In printer mode without the right to export, the keys that copy do not reach the main window's page. */
export function guardMainWindowCopy(
  cloud: Pick<CloudApi, 'onStateChanged'>,
  { shell, windows, log }: Pick<Program, 'shell' | 'windows' | 'log'>,
): void {
  let isGuarded = false
  let known: ShellWindow | null = null

  function tellMainWindow() {
    const window = windows.getMainWindow()
    if (window !== known) {
      window?.on('copyShortcutStopped', (shortcut) =>
        log.warn('打印员模式拒绝了复制快捷键', { shortcut }),
      )
    }
    known = window
    window?.guardCopyShortcuts(isGuarded)
  }

  cloud.onStateChanged(({ printerPolicy }) => {
    isGuarded = printerPolicy.isPrinterMode && !printerPolicy.canExport
    tellMainWindow()
  })
  // A main window that was opened anew has the focus before it has a key.
  shell.app.on('focusGained', tellMainWindow)
}
