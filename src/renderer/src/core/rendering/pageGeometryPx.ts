/*
 * Gives the geometry of a page in CSS pixels at a zoom, each length converted from its own
 * millimetres. Slots keep their column, row and millimetres and gain `leftPx` and `topPx`; the
 * geometry passed in stays unchanged.
 */
import { mmToCssPx } from '../units'
import type { PageGeometry, PageSlot } from './pageGeometry'

/** A page on the screen. */
interface PageGeometryPx {
  readonly widthPx: number
  readonly heightPx: number
  readonly labelWidthPx: number
  readonly labelHeightPx: number
  readonly slots: readonly (PageSlot & { readonly leftPx: number; readonly topPx: number })[]
}

export function toPageGeometryPx(geometry: PageGeometry, zoom: number): PageGeometryPx {
  const px = (mm: number) => mmToCssPx(mm, zoom)
  return {
    widthPx: px(geometry.widthMm),
    heightPx: px(geometry.heightMm),
    labelWidthPx: px(geometry.labelWidthMm),
    labelHeightPx: px(geometry.labelHeightMm),
    slots: geometry.slots.map((slot) => ({ ...slot, leftPx: px(slot.xMm), topPx: px(slot.yMm) })),
  }
}
