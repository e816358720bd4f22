import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { ShellWindow, WindowOptions } from '../../desktopShell'
import { useOwnDisplay } from '@tests/harness/display'
import type { BrowserWindow } from '../browserWindow'
import { DesktopBrowser } from '../desktopBrowser'

/** These pages use the bare transport. */
const BRIDGE = 'function installBridge(transport) { window.api = transport }'

/** A real browser on a scratch profile, and what it reports of its desktop. */
export async function startTestDesktop(flags: string[] = []) {
  await provideDisplay()
  const folder = await mkdtemp(join(tmpdir(), 'desktop-'))
  const events: string[] = []
  const names = new Map<ShellWindow, string>()
  const browser = new DesktopBrowser({
    lineScript: await buildLineScript(),
    flags,
    endpointOpened: () => {},
    allWindowsClosed: () => events.push('all closed'),
    focusLost: (window) => events.push(`${names.get(window)} lost`),
    focusGained: (window) => events.push(`${names.get(window)} gained`),
  })
  await browser.start(folder)

  return {
    browser,
    events,
    profileFolder: join(folder, 'browser'),
    /** Opens a window on a page with this content. */
    async open(name: string, html: string, options: Partial<WindowOptions> = {}) {
      const file = join(folder, `${name}.html`)
      await writeFile(file, `<!doctype html><title>${name}</title>${html}`)
      const window = browser.openWindow({
        title: name,
        bounds: { width: 800, height: 600 },
        page: { file },
        bridgeScript: BRIDGE,
        titleFromPage: false,
        developerTools: false,
        isNavigationAllowed: (url) => url.startsWith(`file://${file}`),
        ...options,
      })
      names.set(window, name)
      return window
    },
    async stop() {
      await browser.stop()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

let display: Promise<void> | undefined

/** One serves all desktops of a test file. */
export function provideDisplay(): Promise<void> {
  return (display ??= useOwnDisplay())
}

/** What an expression gives in the window's page. */
export async function runInPage(window: BrowserWindow, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await devToolsOf(window).then((session) =>
    session.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true }),
  )
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
  return result.value
}

/** What the user does to a window reaches the browser the same way. */
export async function devToolsOf(window: BrowserWindow) {
  return (await window.opened).target.session
}

async function buildLineScript(): Promise<string> {
  const output = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      lib: {
        entry: fileURLToPath(new URL('../page/connectPage.ts', import.meta.url)),
        formats: ['iife'],
        name: 'connectPage',
      },
    },
  })
  const [bundle] = Array.isArray(output) ? output : []
  const [chunk] = bundle?.output ?? []
  if (!chunk) throw new Error('The script for the pages was not built')
  return chunk.code
}
