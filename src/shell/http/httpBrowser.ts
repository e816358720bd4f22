import { ONLINE_FLAGS, startHiddenBrowser } from '../browser/browserProcess'
import { openRequestPage, type RequestPage } from './requestPage'

const LONGEST_START_MS = 45_000

/** A browser that only sends requests, from pages that may read every server's answers. */
export class HttpBrowser {
  /** Settles when the browser takes requests, has failed, or has had time enough. */
  readonly started: Promise<void>
  readonly #process
  readonly #sharedPage: Promise<RequestPage>
  readonly #lost: () => void

  /** `lost` is told before anybody who waits for an answer, and may be told more than once. */
  constructor(profileFolder: string, lost: () => void) {
    this.#lost = lost
    const flags = [...ONLINE_FLAGS, '--disable-web-security']
    this.#process = startHiddenBrowser(profileFolder, flags, lost)
    // Without its page the browser is of no use.
    this.#sharedPage = openRequestPage(this.#process.devtools, () => this.end())
    this.started = new Promise((resolve) => {
      setTimeout(resolve, LONGEST_START_MS).unref()
      void this.#sharedPage.catch(() => this.end()).then(() => resolve())
    })
  }

  get ended(): Promise<unknown> {
    return this.#process.ended
  }

  /**
   * When a kept connection is cut, the browser sends its request once more, and what it orders would
   * be done twice. So whatever is no mere question gets a page of its own: those share no connections.
   */
  async pageFor(method = 'GET'): Promise<Omit<RequestPage, 'close'>> {
    if (method === 'GET') return this.#sharedPage
    const page = await openRequestPage(this.#process.devtools)
    return { ...page, end: page.close }
  }

  end() {
    this.#lost()
    this.#process.end()
  }

  /** Ends a browser that hangs. */
  kill() {
    this.#process.kill()
  }
}
