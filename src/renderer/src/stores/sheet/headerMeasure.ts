import { HEADER_FILTER_ALLOWANCE } from '@/core/sheet/gridGeometry'
import type { HeaderMeasure } from '@/core/sheetData/columns'

let context: OffscreenCanvasRenderingContext2D | null = null

/** Measures as the names row draws: its font comes from the page's style each time. */
export const headerMeasure: HeaderMeasure = {
  filterAllowance: HEADER_FILTER_ALLOWANCE,
  textWidth(text) {
    if (typeof OffscreenCanvas === 'undefined') return null
    context ??= new OffscreenCanvas(1, 1).getContext('2d')
    if (!context) return null
    context.font = headerFont()
    return context.measureText(text).width
  },
}

function headerFont(): string {
  const style = getComputedStyle(document.documentElement)
  const parts = ['--xl-weight-header', '--xl-font-header', '--xl-font-family']
  return parts.map((name) => style.getPropertyValue(name)).join(' ')
}
