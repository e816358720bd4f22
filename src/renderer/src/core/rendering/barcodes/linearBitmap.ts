import type { SymbolMetrics } from './barcodeMetrics'
import { assertDrawable, band, toDataUrl, type DotSpan } from './bitmap'
import { drawGtinText, drawHumanText, type TextStyle } from './humanText'
import type { LinearEncoding } from './linearEncoding'
import { textBands } from './textBlock'

type DrawnMetrics = SymbolMetrics & { readonly moduleDot: number }

export function drawLinearBitmap(
  encoding: LinearEncoding,
  metrics: DrawnMetrics,
  style: TextStyle,
): string {
  const { widthDot, barHeightDot, bearerDot, textBlockDot, guardDot } = metrics
  assertDrawable(widthDot, metrics.heightDot)
  const bars = stretchedBars(encoding.pattern, metrics)
  // ITF-14 bearers run across the quiet zones too.
  const bearer = band(widthDot, bearerDot, [{ startDot: 0, widthDot }])
  const symbol = [bearer, band(widthDot, barHeightDot, bars), bearer]
  if (textBlockDot === 0) return toDataUrl(widthDot, symbol)
  const guardBars = bars.filter((_, index) => encoding.guardBars.has(index))
  const block = { widthDot, heightDot: textBlockDot, guardBars, guardDot }
  const text = textBands(block, (context) => {
    if (encoding.textLayout === 'center') {
      drawHumanText(context, encoding.text, widthDot, style)
    } else {
      drawGtinText(context, encoding.text, encoding.textLayout, metrics, style)
    }
  })
  return toDataUrl(widthDot, [...symbol, ...text])
}

/** Every edge falls on the nearest dot, so the symbol fills its width whatever the module is. */
function stretchedBars(
  pattern: readonly number[],
  { quietZoneDot, moduleDot }: Pick<DrawnMetrics, 'quietZoneDot' | 'moduleDot'>,
): DotSpan[] {
  const bars: DotSpan[] = []
  let modulesBefore = 0
  pattern.forEach((width, index) => {
    const startDot = quietZoneDot + Math.round(modulesBefore * moduleDot)
    modulesBefore += width
    const endDot = quietZoneDot + Math.round(modulesBefore * moduleDot)
    if (index % 2 === 0) bars.push({ startDot, widthDot: endDot - startDot })
  })
  return bars
}
