import { scene } from '@/config/scene'
import { brand } from '@brands/registry'
import type { WindowName } from '@bridge/records'
import type { DesktopShell, ExpectedWindow } from '@shell/desktopShell'
import { peekSetting } from '../settings/settingsStore'
import { SPLASH_SIZE } from './splash'
import {
  mainWindowRule,
  PREVIEW_WINDOW_RULE,
  resolveMinimumSize,
  type WindowRule,
} from './windowRules'
import { restoreWindowState } from './windowState'

/** What is wrong with a saved state is logged when its window opens. */
const log = { warn() {} }

/** Where the windows will be, as far as that is known before the shell is ready. */
export function expectedWindows(shell: DesktopShell): ExpectedWindow[] {
  const { dataFolder } = shell.app
  const screen = shell.screen.guess(dataFolder)
  const settings = { get: (key: string) => peekSetting(dataFolder, key), set() {} }

  function expect(name: WindowName, rule: WindowRule): ExpectedWindow {
    const { bounds, isMaximized } = restoreWindowState(name, rule, { screen, settings, log })
    const minimum = resolveMinimumSize(screen, rule)
    return { title: scene.appTitle, bounds, minimum, maximized: isMaximized }
  }
  return [
    expect('main', mainWindowRule(screen)),
    expect('preview', PREVIEW_WINDOW_RULE),
    ...(brand.splash ? [{ title: scene.appTitle, bounds: SPLASH_SIZE }] : []),
  ]
}
