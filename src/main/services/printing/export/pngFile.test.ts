/*
 * Checks the chunks that the PNG code writes and the input it hands back.
 */
import { expect, it } from 'vitest'
import { encodePng, withPngResolution } from './pngFile'

const painting = { width: 3, height: 2, pixels: new Uint8Array(24).fill(128) }
const png = encodePng(painting, { width: 2, height: 1 })

function chunksOf(file: Buffer): string[] {
  const types: string[] = []
  // Starts behind the signature of 8 bytes; each step adds the 12 bytes that frame the data of a
  // chunk.
  for (let at = 8; at < file.length; at += 12 + file.readUInt32BE(at)) {
    types.push(file.toString('latin1', at + 4, at + 8))
  }
  return types
}

it('a picture has one resolution, whatever it had before', () => {
  const marked = withPngResolution(withPngResolution(png, 8000), 12_000)
  expect(chunksOf(marked)).toEqual(['IHDR', 'pHYs', 'IDAT', 'IEND'])
  const data = marked.subarray(marked.indexOf('pHYs') + 4)
  expect([data.readUInt32BE(0), data.readUInt32BE(4), data[8]]).toEqual([12_000, 12_000, 1])
})

// Cutting 13 bytes takes all 12 of IEND and one of IDAT, whose stated length then runs past the
// end.
it.each([
  { name: 'no picture', bytes: Buffer.from('GIF89a'.repeat(9)) },
  { name: 'a picture cut short', bytes: png.subarray(0, -13) },
])('$name stays as it is', ({ bytes }) => {
  expect(withPngResolution(bytes, 8000)).toBe(bytes)
})
