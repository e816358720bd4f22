import { OFFLINE_FLAGS, startHiddenBrowser } from '../browser/browserProcess'
import type { DevToolsSession } from '../browser/devtools/devToolsClient'

export interface HeadlessTarget {
  id: string
  browser: DevToolsSession
  session: DevToolsSession
}

/**
 * A browser without windows that paints everything at one scale. Only a scale that it was started
 * with leaves pictures alone: emulated in a page, a fractional one blurs each barcode.
 */
export class HeadlessBrowser {
  readonly #process

  /** `lost` is told before anybody who waits for one of the pages. */
  constructor(profileFolder: string, scale: number, lost: () => void) {
    const flags = [
      ...OFFLINE_FLAGS,
      `--force-device-scale-factor=${scale}`,
      '--force-color-profile=srgb',
      '--disable-lcd-text',
      // A graphics card gives pictures and round corners other dots, and only until its driver fails.
      '--disable-gpu',
      // Nobody watches: a painting need not wait for the screen's next turn.
      '--disable-frame-rate-limit',
    ]
    this.#process = startHiddenBrowser(profileFolder, flags, lost)
  }

  get ended(): Promise<unknown> {
    return this.#process.ended
  }

  async openTarget(): Promise<HeadlessTarget> {
    const { browser, session } = this.#process.devtools
    // Only the front page of a window is painted.
    const { targetId } = await browser.send('Target.createTarget', {
      url: 'about:blank',
      newWindow: true,
    })
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
    return { id: targetId, browser, session: session(sessionId) }
  }

  end() {
    this.#process.end()
  }

  /** Ends a browser that hangs. */
  kill() {
    this.#process.kill()
  }
}
