import type { RasterPage, RasterTarget } from '../types'

/** A part of a page in dots, filled with one grey. */
interface DrawnBox {
  x: number
  y: number
  width: number
  height: number
  grey?: number
}

/** A page as it comes out of the painting: white paper with what a test draws on it. */
export function drawnPage(
  { widthDots, heightDots }: Pick<RasterTarget, 'widthDots' | 'heightDots'>,
  boxes: readonly DrawnBox[],
  page: Partial<RasterPage> = {},
): RasterPage {
  const frame = Buffer.alloc(widthDots * heightDots * 4, 255)
  for (const { x, y, width, height, grey = 0 } of boxes) {
    for (let row = y; row < y + height; row++) {
      const start = (row * widthDots + x) * 4
      frame.fill(grey, start, start + width * 4)
    }
  }
  const size = { frameWidth: widthDots, frameHeight: heightDots }
  return { frame, ...size, originY: 0, slots: [], copies: 1, ...page }
}
