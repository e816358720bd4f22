import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { constants, gzipSync } from 'node:zlib'
import { withPatience } from '../browser/patience'
import { clearProfiles, removeProfile } from '../browser/scratchProfiles'
import type { HttpRequest, ShellHttp } from '../desktopShell'
import { HttpBrowser } from './httpBrowser'
import type { AnswerHead, PackedRequest } from './pageExchanges'

/** The browser holds a tenth of a gigabyte, but outlasts the longest pause between two syncs. */
const IDLE_MS = 10 * 60_000

/** So much of a body is fetched ahead of its reader: a short one that nobody reads ends by itself. */
const READ_AHEAD_BYTES = 1024 * 1024

const STATUSES_WITHOUT_BODY = [204, 205, 304]

/** Sends requests through a browser of its own, which is started for the first of them. */
export class SystemHttp implements ShellHttp {
  readonly #folder: () => string
  #browser: HttpBrowser | null = null
  #idleTimer: NodeJS.Timeout | undefined
  /** What the browser has been asked and has not answered. */
  #openQuestions = 0
  #lastId = 0

  /** The folder is ours alone. */
  constructor(folder: () => string) {
    this.#folder = folder
  }

  readonly fetch = async (url: string, { signal, body, ...request }: HttpRequest = {}) => {
    const { protocol, href } = new URL(url)
    if (protocol !== 'http:' && protocol !== 'https:') {
      throw new TypeError(`Only web addresses can be fetched, not ${protocol}`)
    }
    signal?.throwIfAborted()
    const packedBody = body && pack(body)
    const exchange = this.#openExchange(request.method, signal)
    try {
      const { status, headers } = await exchange.begin(href, { ...request, packedBody })
      const hasBody = !STATUSES_WITHOUT_BODY.includes(status)
      if (!hasBody) exchange.end()
      return new Response(hasBody ? bodyOf(exchange) : null, { status, headers })
    } catch (error) {
      exchange.end()
      throw error
    }
  }

  readonly warmUp = async () => (this.#browser ??= this.#start()).started

  /** The next request starts another browser. */
  async end(): Promise<void> {
    const browser = this.#browser
    browser?.end()
    await browser?.ended
  }

  #openExchange(method: string | undefined, signal: AbortSignal | undefined): Exchange {
    const browser = (this.#browser ??= this.#start())
    const page = browser.pageFor(method)
    const id = ++this.#lastId
    let interrupt: ((reason: unknown) => void) | undefined

    // A browser that hangs must not hold back the caller's time limit.
    const unlessCancelled = <Answer>(ask: () => Promise<Answer>) =>
      new Promise<Answer>((resolve, reject) => {
        this.#openQuestions++
        signal?.throwIfAborted()
        interrupt = reject
        ask().then(resolve, reject)
      }).finally(() => {
        this.#openQuestions--
        this.#idleTimer?.refresh()
      })

    function end() {
      signal?.removeEventListener('abort', end)
      if (signal?.aborted) interrupt?.(signal.reason)
      // A browser that is gone has ended the exchange too, and one that hangs would fail the next.
      const ended = page.then((open) => open.end(id))
      withPatience(ended, () => browser.kill()).catch(() => {})
    }

    signal?.addEventListener('abort', end)
    return {
      begin: (url, request) =>
        unlessCancelled(async () => (await page).call('begin', id, url, request)),
      nextPiece: () => unlessCancelled(async () => (await page).call('nextPiece', id)),
      end,
    }
  }

  #start(): HttpBrowser {
    if (!this.#idleTimer) clearProfiles(this.#folder())
    const profileFolder = join(this.#folder(), randomUUID())
    const browser = new HttpBrowser(profileFolder, () => {
      if (this.#browser === browser) this.#browser = null
    })
    void browser.ended.then(() => removeProfile(profileFolder))
    clearTimeout(this.#idleTimer)
    const endWhenIdle = () => (this.#openQuestions > 0 ? this.#idleTimer?.refresh() : browser.end())
    this.#idleTimer = setTimeout(endWhenIdle, IDLE_MS).unref()
    return browser
  }
}

interface Exchange {
  begin: (url: string, request: PackedRequest) => Promise<AnswerHead>
  nextPiece: () => Promise<string | null>
  end: () => void
}

/**
 * Only for the way into the page; the server gets the body as it was. The browser takes arguments
 * apart character by character, and a large sheet would use up its time limit before it is sent.
 */
function pack(body: string): string {
  return gzipSync(body, { level: constants.Z_BEST_SPEED }).toString('base64')
}

function bodyOf(exchange: Exchange): ReadableStream<Uint8Array> {
  return new ReadableStream<Uint8Array>(
    {
      async pull(stream) {
        try {
          const piece = await exchange.nextPiece()
          if (piece !== null) return stream.enqueue(Buffer.from(piece, 'base64'))
          stream.close()
        } catch (error) {
          stream.error(error)
        }
        exchange.end()
      },
      cancel: exchange.end,
    },
    { highWaterMark: READ_AHEAD_BYTES, size: (piece) => piece.byteLength },
  )
}
