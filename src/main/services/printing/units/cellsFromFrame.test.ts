/*
 * Checks how painted frames become one-bit label bitmaps: the threshold and padding of a single
 * bitmap, then the cutting of labels out of a shared frame. Expected bytes are written as hex,
 * where a cleared bit is a printed dot.
 */
import { describe, expect, it } from 'vitest'
import { drawnPage } from '../testing/drawnPage'
import { cellsFromFrame } from './cellsFromFrame'
import { packBitmap } from './packBitmap'

/** Two labels of 1 × 1 mm with 0.5 mm between them, at 8 dots a millimetre. */
const target = { widthMm: 2.5, heightMm: 1, widthDots: 20, heightDots: 8, dotsPerMm: 8 }
const label = { yMm: 0, widthMm: 1, heightMm: 1 }

describe('a packed bitmap', () => {
  it('prints what is darker than half, and nothing outside the frame', () => {
    const page = drawnPage({ widthDots: 9, heightDots: 2 }, [
      { x: 0, y: 0, width: 1, height: 1, grey: 127 },
      { x: 1, y: 0, width: 1, height: 1, grey: 128 },
      { x: 8, y: 1, width: 1, height: 1 },
    ])
    // 17 dots need 3 bytes a row. Grey 127 sums to 381, below 384, and clears the first bit (7f);
    // grey 128 sums to 384 and stays white. Dot 8 of the second row is the top bit of its second
    // byte, and the third row lies below the frame.
    const { widthBytes, data } = packBitmap(page, { x: 0, y: 0, widthDots: 17, heightDots: 3 })
    expect(widthBytes).toBe(3)
    expect(data.toString('hex')).toBe('7fffffff7fffffffff')
  })
})

describe('the labels of a page', () => {
  it('are cut from the band of the frame where it begins', () => {
    const frame = drawnPage({ widthDots: 20, heightDots: 16 }, [
      { x: 0, y: 0, width: 20, height: 8 },
      { x: 12, y: 8, width: 8, height: 1 },
    ])
    const slots = [
      { xMm: 0, ...label },
      { xMm: 1.5, ...label },
    ]
    const white = 'ff'.repeat(8)
    // The black band in rows 0 to 7 belongs to the page before and must not show up. The second
    // label starts at 1.5 × 8 = dot 12, where only its first row is black.
    const cells = cellsFromFrame({ ...frame, originY: 8, slots }, target)
    expect(cells.map((cell) => ({ ...cell, data: cell.data.toString('hex') }))).toEqual([
      { xDot: 0, yDot: 0, widthBytes: 1, heightDots: 8, data: white },
      { xDot: 12, yDot: 0, widthBytes: 1, heightDots: 8, data: `00${white.slice(2)}` },
    ])
  })

  it('that lie beside the paper stop the job', () => {
    // 2.5 mm is dot 20, the paper's full width, so no column is left.
    const page = drawnPage(target, [], { slots: [{ xMm: 2.5, ...label }] })
    expect(() => cellsFromFrame(page, target)).toThrow('标签位置超出了纸张范围')
  })
})
