import { spawn, type ChildProcess } from 'node:child_process'
import { existsSync, mkdirSync } from 'node:fs'
import { Readable, Writable } from 'node:stream'
import { BrowserStartError } from '../browserStartError'
import { findBrowser } from '../findBrowser.mjs'
import { DevToolsClient } from './devtools/devToolsClient'

const UNUSED_FEATURES = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  // The address bar's suggestions: two more pages for every window, hidden ones for labels included.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // A second page process beside that of the first window, which would have to wait for it.
  'SpareRendererForSitePerProcess',
]

const NEEDED_FEATURES = [
  // Our pages are files: a process of its own for the network only delays the first window.
  'NetworkServiceInProcess2',
  // A page of its own means a connection of its own. Newer browsers do so by themselves.
  'PartitionConnectionsByNetworkIsolationKey',
]

/** A port that the browser refuses to speak to. */
const NOWHERE = 'http://127.0.0.1:9'

const QUIET_FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  '--disable-background-networking',
  '--disable-component-update',
  // In spite of those two it would ask its maker for messages and updates.
  `--gcm-checkin-url=${NOWHERE}`,
  `--component-updater=url-source=${NOWHERE}`,
  '--disable-breakpad',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  `--disable-features=${UNUSED_FEATURES.join(',')}`,
  `--enable-features=${NEEDED_FEATURES.join(',')}`,
  // Else the system's password store may ask the user to unlock it.
  '--password-store=basic',
  // A page that hangs is the program's to ask about.
  '--disable-hang-monitor',
  // Prints and saves go on while their window is minimised or covered.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  // Else Edge may start itself anew, without our pipe.
  '--edge-skip-compat-layer-relaunch',
  '--do-not-de-elevate',
  '--lang=zh-CN',
  '--accept-lang=zh-CN',
]

/** For a browser that has no business on the network. This computer's own addresses stay open. */
export const OFFLINE_FLAGS = ['--proxy-server=127.0.0.1:0']

/**
 * For the one that has. It would ask its maker for accounts too; above a page that people see, the
 * browser would warn of this flag.
 */
export const ONLINE_FLAGS = [`--gaia-url=${NOWHERE}`]

/** The browser refuses to run as root inside its sandbox, and complains of the flag that helps. */
const ROOT_FLAGS = ['--no-sandbox', '--test-type']

/** Without a graphics card the browser would spend a quarter of its start on imitating one. */
const NO_CARD_FLAGS = ['--disable-gpu']

export interface BrowserProcess {
  devtools: DevToolsClient
  /** What the browser writes for people, among it the address of an open DevTools port. */
  messages: Readable
  /** With the exit code, null when the process was killed or never ran. */
  ended: Promise<number | null>
  /** Lets the browser end in its own time: what its pages have stored is written first. */
  end: () => void
  /** For one that does not listen to its pipe. */
  kill: () => void
}

/** Starts the installed browser. It ends with us, however we end, because its pipe closes. */
export function startBrowserProcess(profileFolder: string, flags: string[]): BrowserProcess {
  const allFlags = [
    `--user-data-dir=${profileFolder}`,
    '--remote-debugging-pipe=cbor',
    ...QUIET_FLAGS,
    ...(process.getuid?.() === 0 ? ROOT_FLAGS : []),
    ...(process.platform === 'linux' && !existsSync('/dev/dri') ? NO_CARD_FLAGS : []),
    ...flags,
  ]
  const child = spawn(installedBrowser(), allFlags, {
    // A terminal that is closed, and Ctrl+C there, end all that it knows. So it knows the program
    // alone, which settles the work first. On Windows there is none, and this would open one.
    detached: process.platform !== 'win32',
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  })
  const [, , messages, output, input] = child.stdio
  if (!messages || !(output instanceof Writable) || !(input instanceof Readable)) {
    throw new Error('The browser was started without its pipes')
  }
  return {
    devtools: new DevToolsClient(input, output),
    messages,
    ended: endOf(child),
    end() {
      output.destroy()
      input.destroy()
    },
    // It ignores anything gentler while it hangs.
    kill: () => void child.kill('SIGKILL'),
  }
}

/** One without windows. `lost` is told before anybody who waits for its answers. */
export function startHiddenBrowser(
  profileFolder: string,
  flags: string[],
  lost: () => void,
): BrowserProcess {
  mkdirSync(profileFolder, { recursive: true })
  const hidden = startBrowserProcess(profileFolder, [
    // Without the word, older ones take an engine of another kind, which draws differently.
    '--headless=new',
    '--no-startup-window',
    '--block-new-web-contents',
    ...flags,
  ])
  // Unread, they would fill their pipe and stop the browser.
  hidden.messages.resume()
  hidden.devtools.browser.once('ended', lost)
  return hidden
}

function installedBrowser(): string {
  const browser = findBrowser()
  if (browser) return browser
  throw new BrowserStartError(
    '没有找到浏览器，请先安装 Chromium、Google Chrome 或 Microsoft Edge。',
  )
}

function endOf(child: ChildProcess): Promise<number | null> {
  return new Promise((resolve) => {
    child.once('exit', resolve)
    child.once('error', () => resolve(null))
  })
}
