const UTF8_MARK = [0xef, 0xbb, 0xbf]

/** UTF-8, else GBK, in which older Chinese programs write. Throws for anything else. */
export function decodeText(bytes: Uint8Array): string {
  const isMarked = UTF8_MARK.every((byte, index) => bytes[index] === byte)
  try {
    return decode('utf-8', bytes)
  } catch (error) {
    // The mark says UTF-8: as GBK a damaged file would be read as other characters.
    if (isMarked) throw error
    return decode('gbk', bytes)
  }
}

/** Takes a byte-order mark away. */
function decode(encoding: string, bytes: Uint8Array): string {
  return new TextDecoder(encoding, { fatal: true }).decode(bytes)
}
