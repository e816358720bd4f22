import { inflateSync } from 'node:zlib'
import type { Painting } from '../desktopShell'

const FIRST_CHUNK = 8
const CHUNK_FRAME_BYTES = 12
const TRANSPARENT_COLOUR = 6

/** Reads the pictures that the browser takes: 8 bits a colour, with or without transparency. */
export function readPng(png: Buffer): Painting {
  const header = FIRST_CHUNK + 8
  const width = png.readUInt32BE(header)
  const height = png.readUInt32BE(header + 4)
  const bytesPerPixel = png[header + 9] === TRANSPARENT_COLOUR ? 4 : 3
  const rows = inflateSync(Buffer.concat(imageData(png)))
  const rowBytes = width * bytesPerPixel
  const pixels = new Uint8Array(width * height * 4)
  let above = new Uint8Array(rowBytes)
  for (let y = 0; y < height; y++) {
    const start = y * (rowBytes + 1)
    const row = rows.subarray(start + 1, start + 1 + rowBytes)
    restoreRow(rows[start] ?? 0, row, above, bytesPerPixel)
    copyRow(row, bytesPerPixel, pixels, y * width * 4)
    above = row
  }
  return { width, height, pixels }
}

function imageData(png: Buffer): Buffer[] {
  const parts: Buffer[] = []
  for (let at = FIRST_CHUNK; at < png.length;) {
    const length = png.readUInt32BE(at)
    if (png.toString('latin1', at + 4, at + 8) === 'IDAT') {
      parts.push(png.subarray(at + 8, at + 8 + length))
    }
    at += length + CHUNK_FRAME_BYTES
  }
  return parts
}

/**
 * A row holds the differences from what its filter expects of each byte: nothing, its neighbour to
 * the left, the one above, their mean, or the likeliest of three. A frame has millions of bytes,
 * so each filter has a loop of its own.
 */
function restoreRow(filter: number, row: Uint8Array, above: Uint8Array, bytesPerPixel: number) {
  const { length } = row
  if (filter === 1) {
    for (let i = bytesPerPixel; i < length; i++) row[i]! += row[i - bytesPerPixel]!
  } else if (filter === 2) {
    for (let i = 0; i < length; i++) row[i]! += above[i]!
  } else if (filter === 3) {
    for (let i = 0; i < length; i++) row[i]! += ((row[i - bytesPerPixel] ?? 0) + above[i]!) >> 1
  } else if (filter === 4) {
    for (let i = 0; i < length; i++) {
      const corner = above[i - bytesPerPixel] ?? 0
      row[i]! += likeliest(row[i - bytesPerPixel] ?? 0, above[i]!, corner)
    }
  }
}

function likeliest(left: number, up: number, corner: number): number {
  const toLeft = Math.abs(up - corner)
  const toUp = Math.abs(left - corner)
  const toCorner = Math.abs(left + up - 2 * corner)
  if (toLeft <= toUp && toLeft <= toCorner) return left
  return toUp <= toCorner ? up : corner
}

function copyRow(row: Uint8Array, bytesPerPixel: number, pixels: Uint8Array, start: number) {
  for (let from = 0, to = start; from < row.length; from += bytesPerPixel, to += 4) {
    pixels[to] = row[from + 2]!
    pixels[to + 1] = row[from + 1]!
    pixels[to + 2] = row[from]!
  }
}
