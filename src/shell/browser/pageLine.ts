import type { CopyShortcut } from '../desktopShell'
import type { DevToolsSession } from './devtools/devToolsClient'
import { FrameReceiver } from './frameReceiver'
import { FrameRequests } from './frameRequests'
import { leaveOutLongTexts } from './longTexts'
import { TOP_FRAME, type PageMessage, type PageRequest, type ShellMessage } from './pageMessages'
import { createWire } from './wireValues'

const wire = createWire({
  encode: (bytes) =>
    Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  decode: (text) => new Uint8Array(Buffer.from(text, 'base64')),
})

export interface PageListener {
  /** Texts on their way to the page lie here. */
  scratchFolder: string
  /** False for a document that is none of ours: nothing it says is heard. */
  isOwn: (address: string) => boolean
  serve: (isTopFrame: boolean, channel: string, args: unknown[]) => Promise<unknown>
  focusChanged: (hasFocus: boolean) => void
  copyStopped: (shortcut: CopyShortcut) => void
  started: () => void
}

interface Frame {
  isTop: boolean
  receiver: FrameReceiver
  requests: FrameRequests
  isPrintDialogOpen?: boolean
}

/** The shell's end of the line to one page and the frames inside it. */
export class PageLine {
  readonly #session: DevToolsSession
  readonly #name: string
  readonly #listener: PageListener
  /** By the browser's number of the script context, which no page can forge. */
  readonly #frames = new Map<number, Frame>()

  constructor(session: DevToolsSession, name: string, listener: PageListener) {
    this.#session = session
    this.#name = name
    this.#listener = listener
    void session.send('Runtime.enable')
    void session.send('Runtime.addBinding', { name })
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const message = wire.unpack(payload.slice(1)) as PageMessage
      this.#hear(message, executionContextId, payload.startsWith(TOP_FRAME))
    })
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#frames.delete(executionContextId)
    })
    session.on('Inspector.targetCrashed', () => this.#frames.clear())
  }

  get isOpen() {
    return this.#topFrame !== undefined
  }

  /** The page stands still meanwhile. */
  get isPrintDialogOpen(): boolean {
    return this.#topFrame?.isPrintDialogOpen ?? false
  }

  /** Null when every request of the page is here already. */
  get arriving(): Promise<void> | null {
    return this.#topFrame?.requests.arriving ?? null
  }

  /** Dropped when there is no page to hear it. */
  tell(message: ShellMessage) {
    if (this.#topFrame) this.#deliver(this.#topFrame, message)
  }

  get #topFrame() {
    return [...this.#frames.values()].find((frame) => frame.isTop)
  }

  #hear(message: PageMessage, contextId: number, isTop: boolean) {
    if (message.kind === 'started') return this.#open(message.address, contextId, isTop)
    const frame = this.#frames.get(contextId)
    if (!frame) return
    if (message.kind === 'focus') this.#listener.focusChanged(message.hasFocus)
    else if (message.kind === 'printDialog') frame.isPrintDialogOpen = message.isOpen
    else if (message.kind === 'copyStopped') this.#listener.copyStopped(message.shortcut)
    else if (message.kind !== 'alive') frame.requests.hear(message)
  }

  #open(address: string, contextId: number, isTop: boolean) {
    if (isTop) {
      this.#frames.clear()
      if (!this.#listener.isOwn(address)) return
    }
    const wayBack = this.#session
      // The browser asks before it closes a window only where the user has done something.
      .send('Runtime.evaluate', { expression: this.#name, contextId, userGesture: isTop })
      .then(
        ({ result }) => result.objectId,
        // An inner frame may be gone again already.
        () => undefined,
      )
    const receiver = new FrameReceiver(this.#session, this.#listener.scratchFolder, wayBack)
    const requests = new FrameRequests({
      takePiece: (...place) => receiver.takePiece(...place),
      unpack: (text) => wire.unpack(text) as PageRequest,
      serve: (request) => void this.#answer(frame, request),
      fail: (id, error) => this.#fail(frame, id, error),
    })
    const frame: Frame = { isTop, receiver, requests }
    this.#frames.set(contextId, frame)
    if (isTop) this.#listener.started()
  }

  async #answer(frame: Frame, { id, channel, args }: PageRequest) {
    try {
      const value = await this.#listener.serve(frame.isTop, channel, args)
      this.#deliver(frame, { kind: 'answer', id, value })
    } catch (error) {
      this.#fail(frame, id, error)
    }
  }

  #fail(frame: Frame, id: number, error: unknown) {
    const message = error instanceof Error ? error.message : String(error)
    this.#deliver(frame, { kind: 'failure', id, message })
  }

  #deliver({ receiver }: Frame, message: ShellMessage) {
    const { short, texts } = leaveOutLongTexts(message)
    receiver.send([wire.pack(short), ...texts])
  }
}
