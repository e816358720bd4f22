/*
 * Builds the options shared by the windows that load the program's page: restored bounds, minimum
 * size, page source and the check on navigation. The title options are missing from the return
 * type, so the caller has to add them.
 */
import type { WindowName } from '@bridge/records'
import type { WindowOptions } from '@shell/desktopShell'
import type { WindowServices } from './windowContract'
import { navigationAllowed, pageSource } from './programPage'
import { resolveMinimumSize, type WindowRule } from './windowRules'
import { restoreWindowState } from './windowState'

/** What the windows that show the program's page have in common. */
export function programWindowOptions(
  name: WindowName,
  rule: WindowRule,
  { shell, settings, log, page, bridgeScript }: WindowServices,
): Omit<WindowOptions, 'title' | 'titleFromPage'> {
  const { screen } = shell
  // The minimum below comes from the same rule and screen, so the restored size does not fall
  // under it.
  const { bounds, isMaximized } = restoreWindowState(name, rule, { screen, settings, log })
  return {
    bounds,
    minimum: resolveMinimumSize(screen, rule),
    maximized: isMaximized,
    page: pageSource(page, name === 'preview' ? '/preview' : undefined),
    bridgeScript,
    developerTools: !shell.app.isPackaged,
    isNavigationAllowed(url) {
      const isAllowed = navigationAllowed(url, page)
      if (!isAllowed) log.warn('已拦截页面跳转', { url })
      return isAllowed
    },
  }
}
