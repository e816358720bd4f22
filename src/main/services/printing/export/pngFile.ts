import { crc32, deflateSync } from 'node:zlib'
import type { Painting, Size } from '@shell/desktopShell'

const PNG_SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
const HEADER_BYTES = 33
/** Length and type before the data of a chunk, its checksum behind. */
const CHUNK_FRAME_BYTES = 12
const BITS_PER_COLOUR = 8
const TRUE_COLOUR = 2
const PER_METRE = 1

/** The top left part of a painting. */
export function encodePng(
  { pixels, width: paintedWidth }: Painting,
  { width, height }: Size,
): Buffer {
  const rowBytes = 1 + width * 3
  const rows = Buffer.alloc(rowBytes * height)
  for (let y = 0; y < height; y++) {
    let from = y * paintedWidth * 4
    // Each row begins with the number of its filter: none.
    let to = y * rowBytes + 1
    for (let x = 0; x < width; x++, from += 4, to += 3) {
      rows[to] = pixels[from + 2] ?? 0
      rows[to + 1] = pixels[from + 1] ?? 0
      rows[to + 2] = pixels[from] ?? 0
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([BITS_PER_COLOUR, TRUE_COLOUR], 8)
  return Buffer.concat([
    PNG_SIGNATURE,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Programs that print the picture learn its true size. What is no whole PNG stays as it is. */
export function withPngResolution(png: Buffer, pixelsPerMeter: number): Buffer {
  if (png.length < HEADER_BYTES || !png.subarray(0, PNG_SIGNATURE.length).equals(PNG_SIGNATURE)) {
    return png
  }
  const parts: Buffer[] = [PNG_SIGNATURE]
  let at = PNG_SIGNATURE.length
  while (png.length - at >= CHUNK_FRAME_BYTES) {
    const end = at + CHUNK_FRAME_BYTES + png.readUInt32BE(at)
    if (end > png.length) return png
    const type = png.toString('latin1', at + 4, at + 8)
    if (type !== 'pHYs') parts.push(png.subarray(at, end))
    if (type === 'IHDR') parts.push(resolutionChunk(pixelsPerMeter))
    at = end
  }
  return Buffer.concat(parts)
}

function resolutionChunk(pixelsPerMeter: number): Buffer {
  const data = Buffer.alloc(9)
  data.writeUInt32BE(pixelsPerMeter, 0)
  data.writeUInt32BE(pixelsPerMeter, 4)
  data.writeUInt8(PER_METRE, 8)
  return chunk('pHYs', data)
}

function chunk(type: string, data: Buffer): Buffer {
  const checked = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const framed = Buffer.alloc(data.length + CHUNK_FRAME_BYTES)
  framed.writeUInt32BE(data.length, 0)
  framed.set(checked, 4)
  framed.writeUInt32BE(crc32(checked), framed.length - 4)
  return framed
}
