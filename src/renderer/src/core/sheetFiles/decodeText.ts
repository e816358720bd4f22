/** Byte-order marks, and what they say. */
const MARKS = [
  { encoding: 'utf-8', bytes: [0xef, 0xbb, 0xbf] },
  { encoding: 'utf-16le', bytes: [0xff, 0xfe] },
  { encoding: 'utf-16be', bytes: [0xfe, 0xff] },
]

/** As its mark says; without one UTF-8, else GBK, in which older Chinese programs write. Throws for anything else. */
export function decodeText(bytes: Uint8Array): string {
  const marked = markedEncoding(bytes)
  // As GBK a damaged file would be read as other characters.
  if (marked) return decode(marked, bytes)
  try {
    return decode('utf-8', bytes)
  } catch {
    return decode('gbk', bytes)
  }
}

/** Null without a mark. */
export function markedEncoding(bytes: Uint8Array): string | null {
  const mark = MARKS.find((candidate) => candidate.bytes.every((byte, i) => bytes[i] === byte))
  return mark?.encoding ?? null
}

/** Takes a byte-order mark away. */
function decode(encoding: string, bytes: Uint8Array): string {
  return new TextDecoder(encoding, { fatal: true }).decode(bytes)
}
