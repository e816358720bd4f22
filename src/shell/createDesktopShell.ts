import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { createDialogs } from './app/dialogs/dialogs'
import type { ProgramFacts } from './app/hosts'
import { createSecrets } from './app/secrets'
import { createShellApp } from './app/shellApp'
import { openTestHarness } from './app/testHarness'
import { ensureUtf8Locale } from './app/utf8Locale'
import { DesktopBrowser } from './browser/desktopBrowser'
import type { DesktopShell } from './desktopShell'
import { SystemHttp } from './http/systemHttp'
import { OffscreenPages } from './offscreen/offscreenPages'
import { printWithDialog } from './offscreen/printDialog'
import { createFeedUpdater } from './updater/feedUpdater'

export function createDesktopShell(facts: ProgramFacts): DesktopShell {
  ensureUtf8Locale()
  const harness = openTestHarness(facts)
  const browser = new DesktopBrowser({
    lineScript: readFileSync(join(facts.programFolder, 'connectPage.js'), 'utf8'),
    // A test drives the pages through a port of its own.
    flags: [`--class=${facts.windowClass}`, ...(harness ? ['--remote-debugging-port=0'] : [])],
    endpointOpened: (endpoint) => harness?.post({ kind: 'browser', endpoint }),
    allWindowsClosed: reportIfAllClosed,
    focusLost: (window) => app.emit('focusLost', window),
    focusGained: (window) => app.emit('focusGained', window),
  })
  const app = createShellApp(facts, browser)
  const http = new SystemHttp(() => join(app.dataFolder, 'http'))
  const offscreen = new OffscreenPages(() => join(app.dataFolder, 'offscreen'), reportIfAllClosed)

  /** A label on its way to the printer keeps the program alive, though nobody sees its page. */
  function reportIfAllClosed() {
    if (browser.windows().length === 0 && offscreen.isEmpty()) app.emit('allWindowsClosed')
  }

  return {
    app,
    screen: browser.screen,
    dialogs: createDialogs(facts, browser, (reason) => app.emit('dialogFailed', reason)),
    clipboard: browser.clipboard,
    secrets: createSecrets(facts, () => app.dataFolder),
    offscreen: {
      mayWarmUp: !harness?.skipsWarmUp,
      keepAlive: (work) => offscreen.keepAlive(work),
      openPage: (scale) => offscreen.openPage(scale),
      printWithDialog: (file) => printWithDialog(browser, file),
    },
    http,
    createUpdater: (options) => createFeedUpdater({ app, http }, options),
    openWindow: (options) => browser.openWindow(options),
    // A test's first clicks would fall into the moment in which it has the keyboard.
    openSplash: (options) => (harness ? { close() {} } : browser.openSplash(options)),
    windows: () => browser.windows(),
    serveRequests: (handler) => browser.serveRequests(handler),
  }
}
