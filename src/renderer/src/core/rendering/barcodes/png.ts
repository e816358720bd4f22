import { createDeflater, WINDOW } from './deflate'

/** Rows that look alike, kept once: most of a barcode is one row many times over. */
export interface Band {
  /** One byte of grey for each pixel. */
  readonly greys: Uint8Array
  readonly height: number
}

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]
const BITS_PER_GREY = 8
const ZLIB_HEADER = [0x78, 0x01]

/**
 * The bytes of an opaque PNG. The browser's own encoder takes milliseconds for a barcode, more
 * than all else on a label together.
 */
export function encodeGreyPng(width: number, bands: readonly Band[]): number[] {
  const height = bands.reduce((sum, band) => sum + band.height, 0)
  const header = [...uint32(width), ...uint32(height), BITS_PER_GREY, 0, 0, 0, 0]
  return [
    ...SIGNATURE,
    ...chunk('IHDR', header),
    ...chunk('IDAT', compress(width, bands)),
    ...chunk('IEND', []),
  ]
}

function compress(width: number, bands: readonly Band[]): number[] {
  const deflater = createDeflater()
  const checksum = createAdler32()
  // Each row begins with its filter: 0 for none.
  const row = new Uint8Array(width + 1)
  for (const { greys, height } of bands) {
    if (height === 0) continue
    row.set(greys, 1)
    checksum.add(row, height)
    deflater.write(row)
    if (row.length <= WINDOW) deflater.copy(row.length, row.length * (height - 1))
    else for (let copy = 1; copy < height; copy += 1) deflater.write(row)
  }
  return [...ZLIB_HEADER, ...deflater.finish(), ...uint32(checksum.value())]
}

function chunk(type: string, data: readonly number[]): number[] {
  const checked = [...Array.from(type, (letter) => letter.charCodeAt(0)), ...data]
  return [...uint32(data.length), ...checked, ...uint32(crc32(checked))]
}

function uint32(value: number): number[] {
  return [value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff, value & 0xff]
}

function createAdler32() {
  const MODULUS = 65521
  let sum = 1
  let sumOfSums = 0

  /** The same bytes so many times in a row. */
  function add(bytes: Uint8Array, times: number) {
    let own = 0
    let ownSums = 0
    for (const byte of bytes) {
      own += byte
      ownSums += own
    }
    for (let time = 0; time < times; time += 1) {
      sumOfSums = (sumOfSums + bytes.length * sum + ownSums) % MODULUS
      sum = (sum + own) % MODULUS
    }
  }

  return { add, value: () => sumOfSums * 0x10000 + sum }
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let remainder = byte
  for (let bit = 0; bit < 8; bit += 1) {
    remainder = remainder & 1 ? (remainder >>> 1) ^ 0xedb88320 : remainder >>> 1
  }
  return remainder
})

function crc32(data: readonly number[]): number {
  let crc = 0xffffffff
  for (const byte of data) crc = (CRC_TABLE[(crc ^ byte) & 0xff] ?? 0) ^ (crc >>> 8)
  return (crc ^ 0xffffffff) >>> 0
}
