import type { RasterPage } from '../types'
import type { BitmapCell } from './printUnit'

/** A dot is printed when the average of its three colour channels is below this. */
const BLACK_THRESHOLD = 128

export type Frame = Pick<RasterPage, 'frame' | 'frameWidth' | 'frameHeight'>

/** A part of a frame, in dots. */
interface FrameArea {
  x: number
  y: number
  widthDots: number
  heightDots: number
}

/** One bit a dot. What lies outside the frame stays white, as do the spare bits of a row. */
export function packBitmap(
  { frame, frameWidth, frameHeight }: Frame,
  { x: originX, y: originY, widthDots, heightDots }: FrameArea,
): Pick<BitmapCell, 'widthBytes' | 'heightDots' | 'data'> {
  const widthBytes = Math.ceil(widthDots / 8)
  const data = Buffer.alloc(widthBytes * heightDots, 255)
  const rows = Math.min(heightDots, frameHeight - originY)
  const columns = Math.min(widthDots, frameWidth - originX)
  for (let y = 0; y < rows; y++) {
    let pixel = ((originY + y) * frameWidth + originX) * 4
    for (let x = 0; x < columns; x++, pixel += 4) {
      const brightness = frame[pixel]! + frame[pixel + 1]! + frame[pixel + 2]!
      if (brightness < 3 * BLACK_THRESHOLD) data[y * widthBytes + (x >> 3)]! &= ~(0x80 >> (x & 7))
    }
  }
  return { widthBytes, heightDots, data }
}
