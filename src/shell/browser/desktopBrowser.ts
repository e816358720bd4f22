/*
 * Presents an installed browser as the program's windows, dialogs, splash, clipboard and displays.
 * start() has to come first: it creates the opener and opens one target, which is kept for the
 * first window or dialog that asks for one. Both kinds of window are opened in the same way but
 * kept in separate sets, and only program windows can become the front window or bring about the
 * call that all have closed. Clipboard and displays are reached through the page of the front
 * window.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserHost, DialogHost } from '../app/hosts'
import { markForTaskbar, type TaskbarIdentity } from '../app/taskbarId'
import type {
  ExpectedWindow,
  Rectangle,
  RequestHandler,
  ShellSplash,
  ShellWindow,
  SplashOptions,
  WindowOptions,
} from '../desktopShell'
import { readBrowserVersion } from './browserVersion'
import { BrowserWindow } from './browserWindow'
import { createClipboard } from './clipboard'
import { createFocusOrder } from './focusOrder'
import { Screens } from './screens'
import { openSplashWindow } from './splashWindow'
import { WindowOpener, type OpenerOptions } from './windowOpener'
import type { OpenedTarget } from './windowPage'

interface BrowserOptions extends OpenerOptions {
  /** A classic script that defines `connectPage`. */
  lineScript: string
  allWindowsClosed: () => void
  focusLost: (window: ShellWindow) => void
  focusGained: (window: ShellWindow) => void
}

/**
 * start() opens the first target under this kind and #placesOf() files its place under it, so the
 * two must agree.
 */
const FIRST_KIND = 'window'

/** The installed browser as the program's desktop. */
export class DesktopBrowser implements BrowserHost, DialogHost {
  readonly screen = new Screens(() => this.#frontPage())
  /**
   * The page is looked up for each clipboard call, because another window may have come to the
   * front since.
   */
  readonly clipboard = createClipboard(() => this.#frontPage())
  readonly #options: BrowserOptions
  readonly #lineName = `line${randomUUID().replaceAll('-', '')}`
  /**
   * A set keeps the order of insertion, so its first entry is the oldest window still open.
   * frontWindow() and the splash rely on that.
   */
  readonly #windows = new Set<BrowserWindow>()
  readonly #dialogs = new Set<BrowserWindow>()
  readonly #setFocus
  #scratchFolder = ''
  #opener: WindowOpener | null = null
  /** The browser starts with a window: the first one of the program takes it. */
  #firstTarget: OpenedTarget | null = null
  #handler: RequestHandler | null = null
  /**
   * Stays set when its window closes, so frontWindow() checks that the window is still in the set.
   */
  #front: BrowserWindow | null = null
  #taskbarIdentity: TaskbarIdentity | null = null

  constructor(options: BrowserOptions) {
    this.#options = options
    this.#setFocus = createFocusOrder<ShellWindow>({
      lost: options.focusLost,
      gained: options.focusGained,
    })
  }

  async start(dataFolder: string, expected: ExpectedWindow[] = []) {
    const profileFolder = join(dataFolder, 'browser')
    this.#scratchFolder = join(profileFolder, 'messages')
    // Clears what an earlier run has left; force lets a missing folder pass.
    rmSync(this.#scratchFolder, { recursive: true, force: true })
    mkdirSync(this.#scratchFolder, { recursive: true })
    // The places are worked out from the displays known so far, since a page that could be asked
    // about them exists only after the next step.
    this.#opener = new WindowOpener(profileFolder, this.#options, this.#placesOf(expected))
    const first = await this.#opener.open({ kind: FIRST_KIND, title: expected[0]?.title ?? '' })
    // If the version is refused, start() fails here and no target is kept for a window. The
    // session is passed to refresh() directly, as there is no window yet through which
    // #frontPage() could find one.
    const [engineVersion] = await Promise.all([
      first.browser.send('Browser.getVersion').then(({ product }) => readBrowserVersion(product)),
      this.screen.refresh(first.session),
    ])
    this.screen.remember(dataFolder)
    this.#firstTarget = first
    return { engineVersion }
  }

  async stop() {
    await this.#opener?.end()
  }

  windows(): ShellWindow[] {
    // A copy, so a caller can close windows while going through it.
    return [...this.#windows]
  }

  serveRequests(handler: RequestHandler) {
    this.#handler = handler
  }

  openWindow(options: WindowOptions): BrowserWindow {
    // Looks the handler up at each request, so windows may be opened before serveRequests() is
    // called, but a request that comes earlier fails.
    const serve: RequestHandler = (...request) => {
      if (!this.#handler) throw new Error('The program serves no requests yet')
      return this.#handler(...request)
    }
    return this.#open(options, serve, this.#windows)
  }

  openDialogWindow(options: WindowOptions, serve: RequestHandler): ShellWindow {
    return this.#open(options, serve, this.#dialogs)
  }

  openSplash(options: SplashOptions): ShellSplash {
    const opener = this.#readyOpener()
    return openSplashWindow({
      // Goes straight to the opener, so the splash never uses up the target kept for the first
      // window.
      openTarget: () =>
        opener.open({ kind: kindOf(options), title: options.title, isFrameless: true }),
      below: () => [...this.#windows][0],
      address: options.address,
      bounds: this.#boundsOf(options),
    })
  }

  frontWindow(): BrowserWindow | null {
    // Falls back to the oldest program window when the front one has closed or none has had the
    // focus yet. Dialogs don't count, so the result can be null while one is open.
    const [oldest = null] = this.#windows
    return this.#front && this.#windows.has(this.#front) ? this.#front : oldest
  }

  async nativeHandleOf(window: ShellWindow) {
    return window instanceof BrowserWindow ? window.nativeHandle() : null
  }

  setTaskbarIdentity(identity: TaskbarIdentity) {
    if (process.platform === 'win32') this.#taskbarIdentity = identity
  }

  #readyOpener(): WindowOpener {
    if (!this.#opener) throw new Error('Windows can be opened only when the shell is ready')
    return this.#opener
  }

  #open(options: WindowOptions, serve: RequestHandler, group: Set<BrowserWindow>): BrowserWindow {
    const opener = this.#readyOpener()
    const openTarget = async () => {
      // Taken and cleared without a pause in between, so two windows can't get the same target. A
      // window that opens again after a browser crash also comes through here.
      const target = this.#firstTarget
      this.#firstTarget = null
      return target ?? opener.open({ kind: kindOf(options), title: options.title })
    }

    // The constructor calls openTarget at once, before `window` is assigned, so that function must
    // not use it. The other callbacks may, as they run later.
    const window: BrowserWindow = new BrowserWindow(options, this.#boundsOf(options), {
      openTarget,
      lineName: this.#lineName,
      lineScript: this.#options.lineScript,
      scratchFolder: this.#scratchFolder,
      // Being async, this turns an error that serve throws at once into a rejected promise.
      serve: async (isTopFrame, channel, args) => serve({ window, isTopFrame }, channel, args),
      focusChanged: (hasFocus) => {
        if (group === this.#windows) this.#setFocus(window, hasFocus)
        if (hasFocus && group === this.#windows) this.#front = window
        // While the user was elsewhere, a display may have come or gone. A window that has gone
        // meanwhile leaves them as they were last seen.
        if (hasFocus) this.screen.refresh().catch(() => {})
      },
      closed: () => {
        // The window has to leave its set before the size is checked, or the last one would still
        // be counted.
        group.delete(window)
        this.#setFocus(window, false)
        if (group === this.#windows && group.size === 0) this.#options.allWindowsClosed()
      },
    })
    group.add(window)
    // After a crash of the browser the page is loaded into another window.
    window.on('loaded', () => void this.#markForTaskbar(window))
    return window
  }

  async #markForTaskbar(window: BrowserWindow) {
    if (!this.#taskbarIdentity) return
    // The handle is null when the window is out of reach or has gone; it then stays unmarked.
    const handle = await window.nativeHandle()
    if (handle) markForTaskbar(handle, this.#taskbarIdentity)
  }

  async #frontPage() {
    const window = this.frontWindow()
    if (!window) throw new Error('Clipboard and displays are out of reach without a window')
    const { target } = await window.opened
    return target.session
  }

  #placesOf(expected: ExpectedWindow[]) {
    // Expected windows of the same kind share one entry, and the last of them wins.
    return Object.fromEntries(
      expected.map((window, index) => [
        index === 0 ? FIRST_KIND : kindOf(window),
        { bounds: this.#boundsOf(window), maximized: window.maximized ?? false },
      ]),
    )
  }

  /**
   * A missing coordinate centres the window in the work area: a width of 800 in an area 1920 wide
   * that begins at 0 gives x = 560. A given 0 is kept, since only null and undefined are replaced.
   */
  #boundsOf({ bounds: { width, height, x, y } }: ExpectedWindow): Rectangle {
    const { workArea } = this.screen.primary()
    return {
      width,
      height,
      x: x ?? workArea.x + Math.round((workArea.width - width) / 2),
      y: y ?? workArea.y + Math.round((workArea.height - height) / 2),
    }
  }
}

/** A window that the user may resize is known again by its minimum, any other by its size. */
function kindOf({ minimum, bounds }: ExpectedWindow): string {
  // A minimum of 400 by 300 gives "window-400x300", whatever size the window has at the moment.
  const { width, height } = minimum ?? bounds
  return `window-${width}x${height}`
}
