import type { PageMessage, PageRequest } from '../pageMessages'

/** The browser copies a long text many times over, and the page stands still meanwhile. */
const LONG_TEXT = 100_000
/** Copied in a few milliseconds, so that typing goes on between two pieces. */
const PIECE_CHARACTERS = 100_000

/** Long requests wait here until the shell has fetched them, piece by piece. */
export function createOutbox(packWhole: (message: PageMessage) => string) {
  const waiting = new Map<number, string[]>()

  function pack(message: PageMessage): string {
    return message.kind === 'request' ? packRequest(message) : packWhole(message)
  }

  function packRequest(request: PageRequest): string {
    const { id, args } = request
    const leftOut = [...args.keys()].filter((index) => isLong(args[index]))
    const shortArgs = args.map((value) => (isLong(value) ? null : value))
    const packed = packWhole({ ...request, args: shortArgs })
    if (leftOut.length === 0 && !isLong(packed)) return packed

    const texts = [packed, ...args.filter(isLong)]
    waiting.set(id, texts)
    const lengths = texts.map(({ length }) => length)
    return packWhole({ kind: 'longRequest', id, lengths, leftOut })
  }

  function takePiece(id: number, position: number, start: number): string {
    const texts = waiting.get(id) ?? []
    const text = texts[position] ?? ''
    const end = start + PIECE_CHARACTERS
    if (position === texts.length - 1 && end >= text.length) waiting.delete(id)
    return text.slice(start, end)
  }

  return { pack, takePiece }
}

function isLong(value: unknown): value is string {
  return typeof value === 'string' && value.length >= LONG_TEXT
}
