import { HEADER_FILTER_ALLOWANCE } from '@/core/sheet/gridGeometry'
import type { HeaderMeasure } from '@/core/sheet/data/columns'

let context: OffscreenCanvasRenderingContext2D | null = null

/** Measures as the names row draws. */
export const headerMeasure: HeaderMeasure = {
  filterAllowance: HEADER_FILTER_ALLOWANCE,
  textWidth: (text) => gridTextMeasure('header')?.(text) ?? null,
}

/** In the font that the page's style gives at this moment. Null where no text can be measured. */
export function gridTextMeasure(part: 'header' | 'cell'): ((text: string) => number) | null {
  if (typeof OffscreenCanvas === 'undefined') return null
  context ??= new OffscreenCanvas(1, 1).getContext('2d')
  const measuring = context
  if (!measuring) return null
  const font = gridFont(part)
  return (text) => {
    measuring.font = font
    return measuring.measureText(text).width
  }
}

function gridFont(part: 'header' | 'cell'): string {
  const style = getComputedStyle(document.documentElement)
  const parts = [`--xl-weight-${part}`, `--xl-font-${part}`, '--xl-font-family']
  return parts.map((name) => style.getPropertyValue(name)).join(' ')
}
