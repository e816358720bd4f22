import type { LongRequest, PageRequest } from './pageMessages'

interface RequestSource {
  /** Rejects when the frame is gone. */
  takePiece: (id: number, position: number, start: number) => Promise<string>
  unpack: (text: string) => PageRequest
  serve: (request: PageRequest) => void
  fail: (id: number, error: unknown) => void
}

/** The requests of one frame, served in the order in which it made them. */
export class FrameRequests {
  readonly #source: RequestSource
  /** Null while nothing is being fetched: a short request is then served at once. */
  #last: Promise<void> | null = null

  constructor(source: RequestSource) {
    this.#source = source
  }

  /** Settles when the requests of which the frame has told us are being served. */
  get arriving(): Promise<void> | null {
    return this.#last
  }

  hear(request: PageRequest | LongRequest) {
    if (request.kind === 'request' && !this.#last) return this.#source.serve(request)
    const turn = this.#serveAfter(this.#last, request).then(() => {
      if (this.#last === turn) this.#last = null
    })
    this.#last = turn
  }

  async #serveAfter(previous: Promise<void> | null, request: PageRequest | LongRequest) {
    await previous
    try {
      this.#source.serve(request.kind === 'request' ? request : await this.#fetch(request))
    } catch (error) {
      this.#source.fail(request.id, error)
    }
  }

  async #fetch({ id, lengths, leftOut }: LongRequest): Promise<PageRequest> {
    const texts: string[] = []
    for (const [position, length] of lengths.entries()) {
      texts.push(await this.#fetchText(id, position, length))
    }
    const [packed = '', ...long] = texts
    const request = this.#source.unpack(packed)
    leftOut.forEach((index, position) => (request.args[index] = long[position]))
    return request
  }

  async #fetchText(id: number, position: number, length: number): Promise<string> {
    const pieces: string[] = []
    let start = 0
    while (start < length) {
      const piece = await this.#source.takePiece(id, position, start)
      if (!piece) throw new Error('A long request of the page has no end')
      pieces.push(piece)
      start += piece.length
    }
    return pieces.join('')
  }
}
