import { zlibSync } from 'fflate'

/** Rows that look alike, kept once: most of a barcode is one row many times over. */
export interface Band {
  /** One byte of grey for each pixel. */
  readonly greys: Uint8Array
  readonly height: number
}

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]
/** Packing takes its time by the byte. Sixteen greys leave every dot on its side of the middle. */
const BITS_PER_GREY = 4
const FILTER_UP = 2
/** The quickest way, with the smallest tables: setting them up costs more than a barcode. */
const PACKING = { level: 1, mem: 0 } as const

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
    ...chunk('IDAT', zlibSync(scanlines(width, height, bands), PACKING)),
    ...chunk('IEND', []),
  ]
}

/** A row begins with its filter. One that repeats the row above is all zeros, which pack fastest. */
function scanlines(width: number, height: number, bands: readonly Band[]): Uint8Array {
  const rowBytes = Math.ceil(width / 2) + 1
  const bytes = new Uint8Array(rowBytes * height)
  let start = 0
  for (const band of bands) {
    for (let row = 0; row < band.height; row += 1) {
      if (row === 0) writePairs(band.greys, bytes, start + 1)
      else bytes[start] = FILTER_UP
      start += rowBytes
    }
  }
  return bytes
}

function writePairs(greys: Uint8Array, bytes: Uint8Array, start: number): void {
  for (let dot = 0; dot < greys.length; dot += 2) {
    bytes[start + dot / 2] = ((greys[dot] ?? 0) & 0xf0) | ((greys[dot + 1] ?? 0) >> 4)
  }
}

function chunk(type: string, data: readonly number[] | Uint8Array): number[] {
  const checked = [...Array.from(type, (letter) => letter.charCodeAt(0)), ...data]
  return [...uint32(data.length), ...checked, ...uint32(crc32(checked))]
}

function uint32(value: number): number[] {
  return [value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff, value & 0xff]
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
