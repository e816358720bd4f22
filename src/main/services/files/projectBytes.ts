import { isRecord } from '@/core/document/jsonRecord'
import type { PrintLog, Project } from '@/core/document/records'

const PIECE_ENTRIES = 200
const SHORT_PIECE = 100_000
const PART_BYTES = 1024 * 1024
const MAX_CHARACTER_BYTES = 3

type Piece = string | Buffer
type LayOut = (value: unknown, line: string, key: string) => Iterable<Piece>

/**
 * Print records are never changed, and are nearly all of a project that was printed for months. Those
 * of the same rows share their lists.
 */
const knownParts = new WeakMap<object, Buffer[]>()

/**
 * The only form in which projects are written: the bytes of `serializeProject`, in parts that follow
 * one another.
 */
export function projectBytes(project: Project): Buffer[] {
  const logs = project.printLogs.map(partsOfLog)
  const layOut: LayOut = (value, line, key) =>
    key === 'printLogs' && logs.length > 0 ? listOf(logs, line) : laidOut(value, line)
  return inParts(laidOutRecord(project, '\n', layOut))
}

function partsOfLog(log: PrintLog): Buffer[] {
  // Laid out before the record is, for there is one memory for all pieces.
  const lists = new Map<unknown, Buffer[]>()
  for (const value of Object.values(log)) {
    if (Array.isArray(value)) lists.set(value, partsOf(value, laidOut(value, '\n      ')))
  }
  const layOut: LayOut = (value, line) => lists.get(value) ?? laidOut(value, line)
  return partsOf(log, laidOutRecord(log, '\n    ', layOut))
}

function partsOf(value: object, pieces: Iterable<Piece>): Buffer[] {
  const parts = knownParts.get(value) ?? inParts(pieces)
  knownParts.set(value, parts)
  return parts
}

function* listOf(entries: readonly Buffer[][], line: string): Generator<Piece> {
  for (const [index, parts] of entries.entries()) {
    yield `${index === 0 ? '[' : ','}${line}  `
    yield* parts
  }
  yield `${line}]`
}

/** What `JSON.stringify(value, null, 2)` gives where lines begin like this one. */
function* laidOut(value: unknown, line: string): Generator<Piece> {
  if (Array.isArray(value) && value.length > PIECE_ENTRIES) {
    for (let start = 0; start < value.length; start += PIECE_ENTRIES) {
      const piece = JSON.stringify(value.slice(start, start + PIECE_ENTRIES), null, 2)
      yield (start === 0 ? '[' : ',') + piece.slice(1, -2).replaceAll('\n', line)
    }
    yield `${line}]`
  } else if (isRecord(value) && Object.values(value).some(Array.isArray)) {
    yield* laidOutRecord(value, line)
  } else {
    yield JSON.stringify(value, null, 2).replaceAll('\n', line)
  }
}

function* laidOutRecord(record: object, line: string, layOut: LayOut = laidOut): Generator<Piece> {
  const inside = `${line}  `
  let before = '{'
  for (const [key, value] of Object.entries(record)) {
    if (value === undefined) continue
    yield `${before}${inside}${JSON.stringify(key)}: `
    yield* layOut(value, inside, key)
    before = ','
  }
  yield `${line}}`
}

/** Short pieces all go through this memory: fresh memory for each costs more than the laying out. */
const scratch = Buffer.alloc(PART_BYTES)

function inParts(pieces: Iterable<Piece>): Buffer[] {
  const parts: Buffer[] = []
  let end = 0
  const finishPart = () => {
    parts.push(Buffer.from(scratch.subarray(0, end)))
    end = 0
  }
  for (const piece of pieces) {
    const isShort = piece.length <= SHORT_PIECE
    if (!isShort || end + piece.length * MAX_CHARACTER_BYTES > PART_BYTES) finishPart()
    if (typeof piece === 'string') {
      if (isShort) end += scratch.write(piece, end)
      else parts.push(Buffer.from(piece))
    } else if (isShort) end += piece.copy(scratch, end)
    else parts.push(piece)
  }
  finishPart()
  return parts
}
