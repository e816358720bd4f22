const SALSA_WORDS = 16
const SALSA_DOUBLE_ROUNDS = 4

/**
 * The memory-hard mixing of scrypt (RFC 7914) over one lane, in place. It pauses after every
 * block, so that the caller decides how long a page may go without an answer. Words are signed:
 * the bits are the same and the engine is four times as fast with them.
 */
export function* mixLane(lane: Int32Array, cost: number): Generator<void> {
  const words = lane.length
  const memory = new Int32Array(words * cost)
  const scratch = new Int32Array(words)
  for (let step = 0; step < cost; step++) {
    memory.set(lane, step * words)
    mixBlock(lane, scratch)
    yield
  }
  for (let step = 0; step < cost; step++) {
    const chosen = lane[words - SALSA_WORDS]! & (cost - 1)
    xorFrom(memory, chosen * words, lane)
    mixBlock(lane, scratch)
    yield
  }
}

export function bytesToWords(bytes: Uint8Array): Int32Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  return Int32Array.from({ length: bytes.length / 4 }, (_, i) => view.getInt32(i * 4, true))
}

export function wordsToBytes(words: Int32Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(words.length * 4)
  const view = new DataView(bytes.buffer)
  words.forEach((word, i) => view.setInt32(i * 4, word, true))
  return bytes
}

/** Chains the parts through Salsa20/8; even parts come to the front, odd ones to the back. */
function mixBlock(block: Int32Array, scratch: Int32Array): void {
  const parts = block.length / SALSA_WORDS
  const chain = block.slice(-SALSA_WORDS)
  for (let part = 0; part < parts; part++) {
    xorFrom(block, part * SALSA_WORDS, chain)
    salsa(chain)
    const place = (part >> 1) + (part % 2) * (parts / 2)
    scratch.set(chain, place * SALSA_WORDS)
  }
  block.set(scratch)
}

const rounds = new Int32Array(SALSA_WORDS)

function salsa(words: Int32Array): void {
  rounds.set(words)
  for (let round = 0; round < SALSA_DOUBLE_ROUNDS; round++) {
    quarterRound(rounds, 0, 4, 8, 12)
    quarterRound(rounds, 5, 9, 13, 1)
    quarterRound(rounds, 10, 14, 2, 6)
    quarterRound(rounds, 15, 3, 7, 11)
    quarterRound(rounds, 0, 1, 2, 3)
    quarterRound(rounds, 5, 6, 7, 4)
    quarterRound(rounds, 10, 11, 8, 9)
    quarterRound(rounds, 15, 12, 13, 14)
  }
  for (let i = 0; i < SALSA_WORDS; i++) words[i]! += rounds[i]!
}

function quarterRound(words: Int32Array, a: number, b: number, c: number, d: number): void {
  words[b]! ^= rotateLeft(words[a]! + words[d]!, 7)
  words[c]! ^= rotateLeft(words[b]! + words[a]!, 9)
  words[d]! ^= rotateLeft(words[c]! + words[b]!, 13)
  words[a]! ^= rotateLeft(words[d]! + words[c]!, 18)
}

function rotateLeft(value: number, bits: number): number {
  return (value << bits) | (value >>> (32 - bits))
}

function xorFrom(source: Int32Array, start: number, target: Int32Array): void {
  for (let i = 0; i < target.length; i++) target[i]! ^= source[start + i]!
}
