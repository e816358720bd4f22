import { setTimeout as delay } from 'node:timers/promises'
import type { Protocol } from 'puppeteer-core'
import type { Rectangle, Size } from '../desktopShell'
import type { DevToolsSession } from './devtools/devToolsClient'
import type { OpenedTarget } from './windowPage'

/** The browser reports neither moves nor new sizes of its windows. */
const LOOK_EVERY_MS = 200

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface PlaceOptions {
  bounds: Rectangle
  minimum: Size
  maximized: boolean
}

/** Where a window is, and in which state. */
export class WindowPlace {
  state: WindowState
  /** A minimised window returns to what it was before. */
  openState: WindowState
  normalBounds: Rectangle
  readonly #browser: DevToolsSession
  readonly #minimum: Size
  readonly #windowId: Promise<number>
  readonly #report: (change: 'moved' | 'resized') => void
  /** What was seen last, whatever the state. */
  #seen: Rectangle

  constructor(
    { browser, id: targetId }: OpenedTarget,
    { bounds, minimum, maximized }: PlaceOptions,
    report: (change: 'moved' | 'resized') => void,
  ) {
    this.#browser = browser
    this.#minimum = minimum
    this.#report = report
    this.normalBounds = bounds
    this.#seen = bounds
    this.state = maximized ? 'maximized' : 'normal'
    this.openState = this.state
    this.#windowId = browser
      .send('Browser.getWindowForTarget', { targetId })
      .then(({ windowId }) => windowId)
    void this.#start(bounds, maximized)
  }

  setState(windowState: WindowState) {
    // The window may have closed meanwhile.
    this.#set({ windowState }).catch(() => {})
  }

  restore() {
    const wasMaximized = this.state === 'minimized' && this.openState === 'maximized'
    this.setState('normal')
    if (wasMaximized) this.setState('maximized')
  }

  #moveTo({ x, y, width, height }: Rectangle) {
    return this.#set({ left: x, top: y, width, height })
  }

  async #set(bounds: Protocol.Browser.Bounds) {
    const windowId = await this.#windowId
    await this.#browser.send('Browser.setWindowBounds', { windowId, bounds })
  }

  async #start(bounds: Rectangle, maximized: boolean) {
    try {
      await this.#moveTo(bounds)
      if (maximized) await this.#set({ windowState: 'maximized' })
      for (;;) {
        await delay(LOOK_EVERY_MS, undefined, { ref: false })
        await this.#look()
      }
    } catch {
      // The window has closed.
    }
  }

  async #look() {
    const windowId = await this.#windowId
    const { bounds } = await this.#browser.send('Browser.getWindowBounds', { windowId })
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState = 'normal' } = bounds
    const before = this.#seen
    const hasMoved = x !== before.x || y !== before.y
    const hasNewSize = width !== before.width || height !== before.height
    const hasNewState = windowState !== this.state
    this.#seen = { x, y, width, height }
    this.state = windowState
    if (windowState !== 'minimized') this.openState = windowState
    if (windowState === 'normal') {
      this.normalBounds = this.#seen
      // Not while the user still pulls at the frame.
      if (!hasNewSize) await this.#keepMinimum()
    }
    if (hasMoved) this.#report('moved')
    if (hasNewSize || hasNewState) this.#report('resized')
  }

  async #keepMinimum() {
    const { width, height } = this.#seen
    if (width >= this.#minimum.width && height >= this.#minimum.height) return
    await this.#moveTo({
      ...this.#seen,
      width: Math.max(width, this.#minimum.width),
      height: Math.max(height, this.#minimum.height),
    })
  }
}
