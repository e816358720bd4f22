import { inflateSync } from 'node:zlib'
import type { Painting } from '../desktopShell'

const FIRST_CHUNK = 8
const CHUNK_FRAME_BYTES = 12
const PAINTING_BYTES_PER_PIXEL = 4

/** How a row was written: as the difference from what is left of it, above it, or both. */
const ROW_FILTER = { none: 0, left: 1, above: 2, average: 3, paeth: 4 }

/** Reads the pictures that the browser takes: 8 bits a colour, with or without transparency. */
export function readPng(png: Buffer): Painting {
  const header = FIRST_CHUNK + 8
  const width = png.readUInt32BE(header)
  const height = png.readUInt32BE(header + 4)
  const bytesPerPixel = png[header + 9] === 6 ? 4 : 3
  const rows = inflateSync(Buffer.concat(imageData(png)))
  const rowBytes = width * bytesPerPixel
  const pixels = new Uint8Array(width * height * PAINTING_BYTES_PER_PIXEL)
  let above = new Uint8Array(rowBytes)
  for (let y = 0; y < height; y++) {
    const start = y * (rowBytes + 1)
    const row = rows.subarray(start + 1, start + 1 + rowBytes)
    restoreRow(rows[start], row, above, bytesPerPixel)
    copyRow(row, bytesPerPixel, pixels, y * width * PAINTING_BYTES_PER_PIXEL)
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

/** In place. Missing neighbours at the left edge count as 0. */
function restoreRow(
  filter: number | undefined,
  row: Uint8Array,
  above: Uint8Array,
  bytesPerPixel: number,
) {
  if (filter === ROW_FILTER.none) return
  for (let i = 0; i < row.length; i++) {
    const left = row[i - bytesPerPixel] ?? 0
    const up = above[i] ?? 0
    row[i] = (row[i] ?? 0) + predicted(filter, left, up, above[i - bytesPerPixel] ?? 0)
  }
}

function predicted(filter: number | undefined, left: number, up: number, upLeft: number): number {
  if (filter === ROW_FILTER.left) return left
  if (filter === ROW_FILTER.above) return up
  if (filter === ROW_FILTER.average) return (left + up) >> 1
  const toLeft = Math.abs(up - upLeft)
  const toUp = Math.abs(left - upLeft)
  const toUpLeft = Math.abs(left + up - 2 * upLeft)
  if (toLeft <= toUp && toLeft <= toUpLeft) return left
  return toUp <= toUpLeft ? up : upLeft
}

function copyRow(row: Uint8Array, bytesPerPixel: number, pixels: Uint8Array, start: number) {
  for (let from = 0, to = start; from < row.length; from += bytesPerPixel, to += 4) {
    pixels[to] = row[from + 2] ?? 0
    pixels[to + 1] = row[from + 1] ?? 0
    pixels[to + 2] = row[from] ?? 0
  }
}
