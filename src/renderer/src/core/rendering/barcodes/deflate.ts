const END_OF_BLOCK = 256
const SHORTEST_MATCH = 3
const LONGEST_MATCH = 258
/** No match reaches further back. */
export const WINDOW = 32768

/**
 * Packs bytes that its caller knows to repeat. One block with the format's fixed codes, so that
 * equal input always gives equal bytes.
 */
export function createDeflater() {
  const bytes: number[] = []
  let pending = 0
  let pendingBits = 0

  /** The lowest bit goes first. */
  function writeBits(value: number, count: number) {
    pending |= value << pendingBits
    pendingBits += count
    while (pendingBits >= 8) {
      bytes.push(pending & 0xff)
      pending >>>= 8
      pendingBits -= 8
    }
  }

  function writeSymbol(symbol: number) {
    const { bits, count } = fixedCode(symbol)
    writeBits(bits, count)
  }

  /** Bytes of their own, where runs of one byte are shortened. */
  function write(data: Uint8Array) {
    let index = 0
    while (index < data.length) {
      const end = endOfRun(data, index)
      writeSymbol(data[index] ?? 0)
      const rest = end - index - 1
      if (rest >= SHORTEST_MATCH) {
        copy(1, rest)
        index = end
      } else {
        index += 1
      }
    }
  }

  /** So many bytes once more, as they stood `distance` bytes ago. */
  function copy(distance: number, length: number) {
    let rest = length
    while (rest > 0) {
      // What is left over must not be too short for a match of its own.
      const part = rest > LONGEST_MATCH ? Math.min(LONGEST_MATCH, rest - SHORTEST_MATCH) : rest
      writeLength(part)
      writeDistance(distance)
      rest -= part
    }
  }

  /** From 11 on, four symbols share a number of extra bits; the longest has one of its own. */
  function writeLength(length: number) {
    if (length === LONGEST_MATCH) return writeSymbol(285)
    const offset = length - SHORTEST_MATCH
    const extraBits = Math.max(0, 29 - Math.clz32(offset))
    writeSymbol(257 + extraBits * 4 + (offset >> extraBits))
    writeBits(offset & ((1 << extraBits) - 1), extraBits)
  }

  function writeDistance(distance: number) {
    const offset = distance - 1
    const extraBits = Math.max(0, 30 - Math.clz32(offset))
    writeBits(reversed(extraBits * 2 + (offset >> extraBits), 5), 5)
    writeBits(offset & ((1 << extraBits) - 1), extraBits)
  }

  function finish(): number[] {
    writeSymbol(END_OF_BLOCK)
    if (pendingBits > 0) bytes.push(pending)
    return bytes
  }

  const LAST_BLOCK = 1
  const FIXED_CODES = 1
  writeBits(LAST_BLOCK, 1)
  writeBits(FIXED_CODES, 2)
  return { write, copy, finish }
}

function endOfRun(data: Uint8Array, start: number): number {
  const byte = data[start]
  let end = start + 1
  while (end < data.length && data[end] === byte) end += 1
  return end
}

const FIXED_CODES = Array.from({ length: 288 }, (_, symbol) => {
  if (symbol < 144) return { bits: reversed(0x30 + symbol, 8), count: 8 }
  if (symbol < 256) return { bits: reversed(0x190 + symbol - 144, 9), count: 9 }
  if (symbol < 280) return { bits: reversed(symbol - 256, 7), count: 7 }
  return { bits: reversed(0xc0 + symbol - 280, 8), count: 8 }
})

function fixedCode(symbol: number): { bits: number; count: number } {
  const code = FIXED_CODES[symbol]
  if (!code) throw new RangeError(`No deflate symbol ${symbol}`)
  return code
}

/** Codes go highest bit first, into a stream that fills from the lowest. */
function reversed(code: number, count: number): number {
  let bits = 0
  for (let bit = 0; bit < count; bit += 1) bits |= ((code >> bit) & 1) << (count - 1 - bit)
  return bits
}
