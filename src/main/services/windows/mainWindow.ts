/*
 * Opens the main window and tracks whether its page can be asked or told anything. The listeners
 * and the returned functions share one `pageState`: once a project is ready, a close is refused
 * and handed to the page, until `completeProjectClose` approves it and closes again. A page that
 * unloads falls back to 'loading'.
 */
import { scene } from '@/config/scene'
import type { ShellWindow } from '@shell/desktopShell'
import { sendEvent } from '../requests/sendEvent'
import type { WindowServices } from './windowContract'
import { programWindowOptions } from './programWindow'
import { watchRendererHealth } from './rendererHealth'
import { mainWindowRule } from './windowRules'
import { trackWindowState } from './windowState'

/** What the page of the main window can do: without a project it is neither asked nor told. */
type PageState = 'loading' | 'projectReady' | 'closeApproved'

export function createMainWindows(services: WindowServices) {
  const { shell, log } = services
  let mainWindow: ShellWindow | null = null
  let pageState: PageState = 'loading'

  const getMainWindow = () => (mainWindow?.isDestroyed() ? null : mainWindow)

  function createMainWindow() {
    pageState = 'loading'
    const window = shell.openWindow({
      ...programWindowOptions('main', mainWindowRule(shell.screen), services),
      title: scene.appTitle,
      titleFromPage: false,
    })
    mainWindow = window
    trackWindowState('main', window, services)
    window.on('closing', (attempt) => {
      // Without a project, or after approval, the close goes through unasked.
      if (pageState !== 'projectReady') return
      attempt.refuse()
      sendEvent(window, 'window:closeRequested', undefined)
    })
    const releasePage = () => (pageState = 'loading')
    watchRendererHealth(window, {
      app: shell.app,
      dialogs: shell.dialogs,
      log,
      releasePage,
      forgetFile: services.forgetFile,
    })
    // A page that reloads itself hears nothing until it has a project again.
    window.on('unloaded', releasePage)
    for (const end of ['unloaded', 'pageGone', 'closed'] as const) {
      window.on(end, services.onMainPageGone)
    }
    window.once('closed', () => {
      // A late 'closed' from an older window must not clear its successor.
      if (mainWindow !== window) return
      mainWindow = null
      pageState = 'loading'
    })
    return window
  }

  return {
    createMainWindow,
    getMainWindow,
    getReadyMainWindow: () => (pageState === 'projectReady' ? getMainWindow() : null),
    isMainWindowClosing: () => pageState === 'closeApproved',
    enableProjectCloseGuard() {
      // Set before the callback, which may send queued requests through `getReadyMainWindow`; in
      // another state that returns null.
      pageState = 'projectReady'
      services.onProjectReady()
    },
    completeProjectClose() {
      // Set before `close`, whose 'closing' event would otherwise be refused and sent to the page
      // again.
      pageState = 'closeApproved'
      getMainWindow()?.close()
    },
  }
}
