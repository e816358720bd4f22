const SPACE = 0x20
const QUOTE = 0x22
const BACKSLASH = 0x5c
const SPACES = codesOf(' \n\r\t')
const PUNCTUATION = codesOf('{}[],:')

/**
 * Takes out the white space that lays a JSON text out. It is half of a project's file, and would
 * cost as much as the other half on its way into a page. Reuses the memory of the given bytes.
 */
export function compactJson(bytes: Buffer): Buffer {
  let end = 0
  let at = 0
  while (at < bytes.length) {
    const byte = bytes[at++]!
    if (SPACES[byte]) {
      while (SPACES[bytes[at]!]) at++
      // Between two values one stays: a text that was no JSON must not become one.
      if (!PUNCTUATION[bytes[end - 1]!] && !PUNCTUATION[bytes[at]!]) bytes[end++] = SPACE
    } else {
      bytes[end++] = byte
      const next = byte === QUOTE ? endOfText(bytes, at) : at
      while (at < next) bytes[end++] = bytes[at++]!
    }
  }
  return bytes.subarray(0, end)
}

/** Behind its closing quote. */
function endOfText(bytes: Uint8Array, start: number): number {
  let at = start
  while (at < bytes.length && bytes[at] !== QUOTE) at += bytes[at] === BACKSLASH ? 2 : 1
  return Math.min(at + 1, bytes.length)
}

/** Holds a one at the code of each of these characters. */
function codesOf(characters: string): Uint8Array {
  const codes = new Uint8Array(0x100)
  for (const character of characters) codes[character.charCodeAt(0)] = 1
  return codes
}
