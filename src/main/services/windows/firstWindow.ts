import { scene } from '@/config/scene'
import type { DesktopShell, FirstWindow } from '@shell/desktopShell'
import { peekSetting } from '../settings/settingsStore'
import { mainWindowRule } from './windowRules'
import { restoreWindowState } from './windowState'

/** What is wrong with the saved state is logged when the window opens. */
const log = { warn() {} }

/** Where the main window will be, as far as that is known before the shell is ready. */
export function expectMainWindow({ app, screen: real }: DesktopShell): FirstWindow {
  const screen = real.guess(app.dataFolder)
  const settings = { get: (key: string) => peekSetting(app.dataFolder, key), set() {} }
  const rule = mainWindowRule(screen)
  const { bounds, isMaximized } = restoreWindowState('main', rule, { screen, settings, log })
  return { title: scene.appTitle, bounds, maximized: isMaximized }
}
