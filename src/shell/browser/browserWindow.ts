import { EventEmitter } from 'node:events'
import type { Rectangle, ShellWindow, WindowEvents, WindowOptions } from '../desktopShell'
import type { WindowHandle } from '../native/windowSystem'
import { findWindowHandle } from './windowHandle'
import { openPage, type OpenedTarget, type PageSurroundings, type WindowPage } from './windowPage'
import { WindowPlace, type WindowState } from './windowPlace'

/** Even a busy browser confirms a close at once. */
const LONGEST_CLOSE_MS = 5000

interface WindowSurroundings extends PageSurroundings {
  openTarget: () => Promise<OpenedTarget>
  /** Called when everybody else knows that the window has closed. */
  closed: () => void
}

interface OpenWindow extends WindowPage {
  target: OpenedTarget
  place: WindowPlace
  handle?: Promise<WindowHandle | null>
}

export class BrowserWindow extends EventEmitter<WindowEvents> implements ShellWindow {
  /** Commands wait for it. */
  opened: Promise<OpenWindow>
  readonly #options: WindowOptions
  #bounds: Rectangle
  readonly #surroundings: WindowSurroundings
  #open: OpenWindow | null = null
  #title: string
  #isDestroyed = false
  /** The browser has ended without us; a reload opens the window again. */
  #isLost = false
  #inputHolds = 0
  #isCopyGuarded = false

  constructor(options: WindowOptions, bounds: Rectangle, surroundings: WindowSurroundings) {
    super()
    this.#options = options
    this.#bounds = bounds
    this.#surroundings = surroundings
    this.#title = options.title
    this.opened = this.#openIn(surroundings.openTarget())
  }

  setTitle(title: string) {
    this.#title = title
    this.#tellTitle()
  }

  show() {
    this.focus()
  }

  focus() {
    this.#whenOpen(({ target }) => void target.session.send('Page.bringToFront'))
  }

  minimize() {
    this.#setState('minimized')
  }

  maximize() {
    this.#setState('maximized')
  }

  restore() {
    this.#whenOpen(({ place }) => place.restore())
  }

  isMinimized() {
    return this.#open?.place.state === 'minimized'
  }

  isMaximized() {
    return this.#open?.place.openState === 'maximized'
  }

  isDestroyed() {
    return this.#isDestroyed
  }

  normalBounds() {
    return this.#open?.place.normalBounds ?? this.#bounds
  }

  close() {
    if (this.#mayClose() && !this.#closesLater()) this.destroy()
  }

  destroy() {
    if (this.#isDestroyed) return
    this.#isDestroyed = true
    if (this.#isLost) return this.#finish()
    this.#whenOpen(({ target }) => void closeTarget(target))
  }

  reload() {
    if (this.#isLost) this.opened = this.#openIn(this.#surroundings.openTarget())
    else this.#whenOpen(({ reload }) => reload())
  }

  send(channel: string, payload?: unknown) {
    this.#open?.line.tell({ kind: 'event', channel, payload })
  }

  edit(command: 'copy' | 'cut' | 'paste') {
    this.#whenOpen(({ target: { session } }) => {
      void session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
    })
  }

  guardCopyShortcuts(isGuarded: boolean) {
    if (isGuarded === this.#isCopyGuarded) return
    this.#isCopyGuarded = isGuarded
    this.#open?.line.tell({ kind: 'copyGuard', isGuarded })
  }

  /** For the system's own calls. Null where they cannot reach the window, or when it has gone. */
  async nativeHandle(): Promise<WindowHandle | null> {
    try {
      const open = await this.opened
      const handle = await (open.handle ??= findWindowHandle(open.target))
      if (handle === null) delete open.handle
      return handle
    } catch {
      return null
    }
  }

  holdInput() {
    this.#inputHolds++
    this.#ignoreInput()
    return () => {
      this.#inputHolds--
      this.#ignoreInput()
      // Else the keyboard is dead until a click.
      if (this.#inputHolds === 0) this.focus()
    }
  }

  async #openIn(opening: Promise<OpenedTarget>): Promise<OpenWindow> {
    this.#isLost = false
    try {
      const target = await opening
      target.session.once('ended', (reason) => this.#end(reason))
      return (this.#open = this.#join(target))
    } catch (error) {
      this.#finish()
      throw error
    }
  }

  #join(target: OpenedTarget): OpenWindow {
    const { minimum = { width: 0, height: 0 }, maximized = false } = this.#options
    const page = openPage(target, this.#options, this.#surroundings, {
      window: this,
      mayClose: () => this.#mayClose() && !this.#closesLater(),
      started: () => {
        this.#tellTitle()
        if (this.#isCopyGuarded) page.line.tell({ kind: 'copyGuard', isGuarded: true })
      },
    })
    const place = new WindowPlace(target, { bounds: this.#bounds, minimum, maximized }, (change) =>
      this.emit(change),
    )
    return { ...page, target, place }
  }

  #mayClose(): boolean {
    if (this.#isDestroyed) return true
    let isRefused = false
    this.emit('closing', { refuse: () => (isRefused = true) })
    return !isRefused
  }

  /** Whoever closes a window right after a click still gets what the page has begun to ask for. */
  #closesLater(): boolean {
    const arriving = this.#open?.line.arriving
    if (this.#isDestroyed || !arriving) return false
    // What arrives may be a reason to stay open, as the first batch of a print is.
    void arriving.then(() => this.#mayClose() && this.destroy())
    return true
  }

  #end(reason: 'closed' | 'browserGone') {
    this.#bounds = this.normalBounds()
    this.#open = null
    // Whoever watches over the page can bring the window back by loading it again.
    const isWatched = !this.#isDestroyed && this.listenerCount('pageGone') > 0
    if (reason === 'closed' || !isWatched) return this.#finish()
    this.#isLost = true
    this.emit('pageGone', { reason: 'browser-gone', exitCode: 0 })
  }

  #finish() {
    this.#isDestroyed = true
    this.emit('closed')
    this.#surroundings.closed()
  }

  #tellTitle() {
    if (this.#options.titleFromPage) return
    this.#open?.line.tell({ kind: 'title', title: this.#title })
  }

  #setState(state: WindowState) {
    this.#whenOpen(({ place }) => place.setState(state))
  }

  #ignoreInput() {
    const ignore = this.#inputHolds > 0
    this.#whenOpen(({ target }) => {
      void target.session.send('Input.setIgnoreInputEvents', { ignore })
    })
  }

  #whenOpen(act: (open: OpenWindow) => void) {
    // A window that could not be opened has said so already.
    this.opened.then(act, () => {})
  }
}

/** A page that hangs is no hindrance. A browser that hangs as a whole would keep the program open. */
async function closeTarget({ browser, id, killBrowser }: OpenedTarget) {
  const hung = setTimeout(killBrowser, LONGEST_CLOSE_MS)
  await browser.send('Target.closeTarget', { targetId: id }).catch(() => {})
  clearTimeout(hung)
}
