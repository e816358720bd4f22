/*
 * Cuts a painted page into the bitmaps that a command job sends, one for each slot, or a single
 * one for the whole page when there are no slots. Cell positions count from the page's top, while
 * reading from the frame adds `originY`.
 */
import type { PageSlot, RasterPage, RasterTarget } from '../types'
import { packBitmap } from './packBitmap'
import type { BitmapCell } from './printUnit'

/** Only labels are sent: the paper between them stays untouched. */
export function cellsFromFrame(page: RasterPage, target: RasterTarget): BitmapCell[] {
  if (page.slots.length > 0) return page.slots.map((slot) => cellOf(slot, page, target))
  const { widthDots, heightDots } = target
  const bitmap = packBitmap(page, { x: 0, y: page.originY, widthDots, heightDots })
  return [{ xDot: 0, yDot: 0, ...bitmap }]
}

function cellOf(slot: PageSlot, page: RasterPage, target: RasterTarget): BitmapCell {
  const toDots = (mm: number) => Math.round(mm * target.dotsPerMm)
  const xDot = toDots(slot.xMm)
  const yDot = toDots(slot.yMm)
  // Rounding can push a label past the paper, so its size is cut to what is left: at 8 dots a
  // millimetre, a 1 mm label at dot 15 of 20 keeps 5 columns.
  const widthDots = Math.min(toDots(slot.widthMm), target.widthDots - xDot)
  const heightDots = Math.min(toDots(slot.heightMm), target.heightDots - yDot)
  if (widthDots <= 0 || heightDots <= 0) throw new Error('标签位置超出了纸张范围')
  const area = { x: xDot, y: page.originY + yDot, widthDots, heightDots }
  return { xDot, yDot, ...packBitmap(page, area) }
}
