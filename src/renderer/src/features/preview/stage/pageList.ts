import { preview } from '@/config/designTokens'
import { mmToCssPx } from '@/core/units'
import type { PageBounds } from '../rendering/visibleRange'

/** Below each page: a gap of 8 and one line of text. */
const CAPTION_HEIGHT_PX = 26

interface PageList extends PageBounds {
  readonly heightPx: number
}

/** Entry n: the paper above page n. It does not change with the zoom. */
export function paperAbovePages(pages: readonly { readonly heightMm: number }[]): Float64Array {
  const aboveMm = new Float64Array(pages.length + 1)
  pages.forEach(({ heightMm }, index) => (aboveMm[index + 1] = (aboveMm[index] ?? 0) + heightMm))
  return aboveMm
}

/** Calculated, not measured: only the pages near the view exist as elements. */
export function layOutPageList(aboveMm: Float64Array, zoom: number): PageList {
  const gap = preview.pageGapPx
  const totalPages = aboveMm.length - 1
  const pageTop = (index: number) =>
    gap + Math.round(mmToCssPx(aboveMm[index] ?? 0, zoom)) + index * (CAPTION_HEIGHT_PX + gap)
  return {
    totalPages,
    pageTop,
    pageBottom: (index) => pageTop(index + 1) - gap,
    heightPx: pageTop(totalPages),
  }
}
