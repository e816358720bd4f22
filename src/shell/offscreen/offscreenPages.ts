import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { clearProfiles, removeProfile } from '../browser/scratchProfiles'
import type { OffscreenPage } from '../desktopShell'
import { HeadlessBrowser } from './headlessBrowser'
import { HeadlessPage } from './headlessPage'

/** A browser takes a second to start and a good part of the memory: it is kept for a while. */
const IDLE_MS = 60_000

interface SharedBrowser {
  browser: HeadlessBrowser
  pages: number
  idleTimer: NodeJS.Timeout | undefined
}

/** Opens pages in one browser for each scale. */
export class OffscreenPages {
  readonly #folder: () => string
  readonly #allClosed: () => void
  readonly #browsers = new Map<number, SharedBrowser>()
  #works = 0

  /** The folder is ours alone. */
  constructor(folder: () => string, allClosed: () => void) {
    this.#folder = folder
    this.#allClosed = allClosed
  }

  isEmpty(): boolean {
    return this.#works === 0 && [...this.#browsers.values()].every(({ pages }) => pages === 0)
  }

  /** Counts as an open page while it runs. */
  async keepAlive<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#works++
    try {
      return await work()
    } finally {
      this.#works--
      if (this.isEmpty()) this.#allClosed()
    }
  }

  openPage(scale: number): OffscreenPage {
    const shared = this.#browsers.get(scale) ?? this.#start(scale)
    clearTimeout(shared.idleTimer)
    shared.pages++
    return new HeadlessPage(scale, shared.browser.openTarget(), {
      closed: () => this.#release(scale, shared),
      killBrowser: () => shared.browser.kill(),
    })
  }

  /** Ends every browser, with whatever it still shows. */
  async end(): Promise<void> {
    const browsers = [...this.#browsers.values()].map(({ browser }) => browser)
    for (const browser of browsers) browser.end()
    await Promise.all(browsers.map(({ ended }) => ended))
  }

  #start(scale: number): SharedBrowser {
    if (this.#browsers.size === 0) clearProfiles(this.#folder())
    const profileFolder = join(this.#folder(), randomUUID())
    // Whoever loses a page with its browser tries again at once, which needs another browser.
    const browser = new HeadlessBrowser(profileFolder, scale, () => this.#forget(scale, shared))
    const shared: SharedBrowser = { browser, pages: 0, idleTimer: undefined }
    this.#browsers.set(scale, shared)
    void browser.ended.then(() => removeProfile(profileFolder))
    return shared
  }

  #release(scale: number, shared: SharedBrowser) {
    if (--shared.pages > 0) return
    shared.idleTimer = setTimeout(() => {
      this.#forget(scale, shared)
      shared.browser.end()
    }, IDLE_MS).unref()
    if (this.isEmpty()) this.#allClosed()
  }

  #forget(scale: number, shared: SharedBrowser) {
    if (this.#browsers.get(scale) === shared) this.#browsers.delete(scale)
  }
}
