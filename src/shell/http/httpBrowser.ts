import { ONLINE_FLAGS, startHiddenBrowser } from '../browser/browserProcess'
import type { DevToolsSession } from '../browser/devtools/devToolsClient'
import { createPageExchanges, type PageExchanges } from './pageExchanges'

const LONGEST_START_MS = 45_000

interface OpenPage {
  session: DevToolsSession
  /** The page's `PageExchanges`. */
  objectId: string | undefined
}

/**
 * A browser that only sends requests. It lets its one page read every server's answers, so that
 * page stays blank for good: a page from a file could read all other files.
 */
export class HttpBrowser {
  /** Settles when the browser takes requests, has failed, or has had time enough. */
  readonly started: Promise<void>
  readonly #process
  readonly #page: Promise<OpenPage>
  readonly #lost: () => void

  /** `lost` is told before anybody who waits for an answer, and may be told more than once. */
  constructor(profileFolder: string, lost: () => void) {
    this.#lost = lost
    const flags = [...ONLINE_FLAGS, '--disable-web-security']
    this.#process = startHiddenBrowser(profileFolder, flags, lost)
    this.#page = this.#openPage()
    this.started = new Promise((resolve) => {
      setTimeout(resolve, LONGEST_START_MS).unref()
      void this.#page.catch(() => this.end()).then(() => resolve())
    })
  }

  get ended(): Promise<unknown> {
    return this.#process.ended
  }

  async call<Name extends keyof PageExchanges>(
    name: Name,
    ...args: Parameters<PageExchanges[Name]>
  ): Promise<Awaited<ReturnType<PageExchanges[Name]>>> {
    const { session, objectId } = await this.#page
    const { result, exceptionDetails } = await session.send('Runtime.callFunctionOn', {
      objectId,
      functionDeclaration: `function (...args) { return this.${name}(...args) }`,
      arguments: args.map((value) => ({ value })),
      awaitPromise: true,
      returnByValue: true,
    })
    if (!exceptionDetails) return result.value
    const description = exceptionDetails.exception?.description ?? exceptionDetails.text
    throw new Error(description.split('\n')[0])
  }

  end() {
    this.#lost()
    this.#process.end()
  }

  /** For one that hangs. */
  kill() {
    this.#process.kill()
  }

  async #openPage(): Promise<OpenPage> {
    const { browser, session: sessionOf } = this.#process.devtools
    const { targetId } = await browser.send('Target.createTarget', { url: 'about:blank' })
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
    const session = sessionOf(sessionId)
    // Without its page the browser is of no use.
    session.once('ended', () => this.end())
    session.once('Inspector.targetCrashed', () => this.end())
    void session.send('Inspector.enable')
    const { result } = await session.send('Runtime.evaluate', {
      expression: `(${createPageExchanges})()`,
    })
    return { session, objectId: result.objectId }
  }
}
