import { readShortContent, type ShortContent } from '@/core/document/shortContent'

/** Shorter ones are read as fast as they are found. */
const LONG_LIST_BYTES = 100_000
/** How a print record's fields hold lists in the layout of our files. */
const LISTS_FROM = Buffer.from('\n  "printLogs": [')
const LIST_START = Buffer.from(': [\n        ')
const LIST_END = Buffer.from('\n      ]')
const SPACE = 0x20

/** Reads only once what a file repeats. Throws a syntax error. */
export function readContent(bytes: Buffer, sha256: string) {
  return readInShort(bytes, sha256) ?? readWhole(bytes, sha256)
}

function readWhole(bytes: Buffer, sha256: string) {
  const short: ShortContent = { content: bytes.toString(), sha256, lists: '[]' }
  return { short, document: readShortContent(short).document }
}

/** Null for a file in another layout, in which something else than a list was cut out. */
function readInShort(bytes: Buffer, sha256: string) {
  const { short, cutCount } = withoutLists(bytes, sha256)
  try {
    const { document, listCount } = readShortContent(short)
    return listCount === cutCount ? { short, document } : null
  } catch {
    return null
  }
}

function withoutLists(bytes: Buffer, sha256: string) {
  const lists: Buffer[] = []
  const pieces: Buffer[] = []
  let end = 0
  let cutCount = 0
  for (const [from, to] of longLists(bytes)) {
    const list = bytes.subarray(from, to)
    const known = lists.findIndex((other) => other.equals(list))
    const place = known < 0 ? lists.push(list) - 1 : known
    pieces.push(bytes.subarray(end, from), Buffer.from(`"${sha256}${place}"`))
    end = to
    cutCount++
  }
  const content = Buffer.concat([...pieces, bytes.subarray(end)]).toString()
  return { short: { content, sha256, lists: `[${lists.join(',')}]` }, cutCount }
}

function* longLists(bytes: Buffer): Generator<[from: number, to: number]> {
  let at = bytes.indexOf(LISTS_FROM)
  while (at >= 0 && (at = bytes.indexOf(LIST_START, at)) >= 0) {
    const from = at + LIST_START.indexOf('[')
    at += LIST_START.length
    // This line belongs to something deeper inside.
    if (bytes[at] === SPACE) continue
    const last = bytes.indexOf(LIST_END, at)
    if (last < 0) return
    at = last + LIST_END.length
    if (at - from >= LONG_LIST_BYTES) yield [from, at]
  }
}
