import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPEvents, CDPSession } from 'puppeteer-core'
import { encodeMessage } from './messageCodec'
import { readMessages } from './readMessages'

type SessionEvents = { [Name in keyof CDPEvents]: [parameters: CDPEvents[Name]] } & {
  ended: [reason: 'closed' | 'browserGone']
}

interface Message {
  id?: number
  method?: keyof CDPEvents
  params?: { sessionId?: string }
  result?: unknown
  error?: { message: string }
  sessionId?: string
}

interface Call {
  sessionId: string | undefined
  settle: (answer: Pick<Message, 'result' | 'error'>) => void
  abandon: (reason: string) => void
}

/** Nobody is left to answer: the page has crashed or closed, or the browser has ended. */
export class PageGoneError extends Error {}

/** Speaks to a browser, and through it to each of its pages, over the browser's two pipes. */
export class DevToolsClient {
  readonly browser = new DevToolsSession(this, undefined)
  readonly #output: Writable
  readonly #sessions = new Map<string, DevToolsSession>()
  readonly #calls = new Map<number, Call>()
  #lastId = 0
  #isClosed = false

  constructor(input: Readable, output: Writable) {
    this.#output = output
    readMessages(input, (message) => this.#receive(message as Message))
    input.once('close', () => this.#close())
    // Writing to a browser that has just ended is no fault of the writer: its calls are rejected.
    for (const pipe of [input, output]) pipe.on('error', () => this.#close())
  }

  call<Result>(sessionId: string | undefined, method: string, params: object = {}) {
    const answer = new Promise<Result>((resolve, reject) => {
      if (this.#isClosed) return reject(new PageGoneError(`${method}: the browser has ended`))
      const id = ++this.#lastId
      const settle: Call['settle'] = ({ result, error }) =>
        // What a method answers is the browser's promise, written down in the protocol's types.
        error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result as Result)
      const abandon = (reason: string) => reject(new PageGoneError(`${method}: ${reason}`))
      this.#calls.set(id, { sessionId, settle, abandon })
      this.#output.write(encodeMessage({ id, method, params, sessionId }))
    })
    // A page may go at any moment. Whoever waits for the answer learns of it; nobody else minds.
    answer.catch(() => {})
    return answer
  }

  readonly session = (id: string): DevToolsSession => {
    const session = this.#sessions.get(id) ?? new DevToolsSession(this, id)
    this.#sessions.set(id, session)
    return session
  }

  #receive(message: Message) {
    const { id, method, params, sessionId } = message
    if (id !== undefined) {
      const call = this.#calls.get(id)
      this.#calls.delete(id)
      return call?.settle(message)
    }
    // The browser answers nothing more for a page that has crashed, until it is loaded again.
    if (method === 'Inspector.targetCrashed') this.#abandonCalls(sessionId, 'the page has crashed')
    const session = sessionId === undefined ? this.browser : this.#sessions.get(sessionId)
    if (method) session?.receive(method, params)
    if (method === 'Target.detachedFromTarget' && params?.sessionId)
      this.#end(params.sessionId, 'closed')
  }

  #end(sessionId: string, reason: 'closed' | 'browserGone') {
    this.#abandonCalls(sessionId, 'the page is closed')
    const session = this.#sessions.get(sessionId)
    this.#sessions.delete(sessionId)
    session?.emit('ended', reason)
  }

  #close() {
    if (this.#isClosed) return
    this.#isClosed = true
    for (const sessionId of this.#sessions.keys()) this.#end(sessionId, 'browserGone')
    this.#abandonCalls(undefined, 'the browser has ended')
    this.browser.emit('ended', 'browserGone')
  }

  #abandonCalls(sessionId: string | undefined, reason: string) {
    for (const [id, call] of this.#calls) {
      if (call.sessionId !== sessionId) continue
      this.#calls.delete(id)
      call.abandon(reason)
    }
  }
}

/** One page, or the browser itself. */
export class DevToolsSession extends EventEmitter<SessionEvents> {
  readonly #client: DevToolsClient
  readonly #id: string | undefined

  constructor(client: DevToolsClient, id: string | undefined) {
    super()
    this.#client = client
    this.#id = id
  }

  readonly send: CDPSession['send'] = (method, params) =>
    this.#client.call(this.#id, method, params)

  receive(method: keyof CDPEvents, params: unknown) {
    EventEmitter.prototype.emit.call(this, method, params)
  }
}
