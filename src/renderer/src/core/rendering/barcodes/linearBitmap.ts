/*
 * Draws a linear barcode as stacked bands of dots: a bearer, the bars, a second bearer and, if
 * wanted, the text. `barsOf` turns module widths into dot spans, and the same placement serves the
 * digits, which keeps them under their bars.
 */
import { placeOnDots, type SymbolMetrics, type SymbolPlace } from './barcodeMetrics'
import { assertDrawable, band, toDataUrl, type DotSpan } from './bitmap'
import { drawDigits, drawHumanText, type TextStyle } from './humanText'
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
  const place = placeOnDots(metrics)
  const bars = barsOf(encoding.pattern, place)
  // ITF-14 bearers run across the quiet zones too.
  const bearer = band(widthDot, bearerDot, [{ startDot: 0, widthDot }])
  const symbol = [bearer, band(widthDot, barHeightDot, bars), bearer]
  if (textBlockDot === 0) return toDataUrl(widthDot, symbol)
  // `guardBars` counts bars without spaces, which matches the indexes here because `barsOf` has
  // already dropped the spaces.
  const guardBars = bars.filter((_, index) => encoding.guardBars.has(index))
  const block = { widthDot, heightDot: textBlockDot, guardBars, guardDot }
  const text = textBands(block, (context) => {
    if (encoding.digitPlaces) {
      drawDigits(context, encoding.text, encoding.digitPlaces, place, style)
    } else {
      drawHumanText(context, encoding.text, widthDot, style)
    }
  })
  return toDataUrl(widthDot, [...symbol, ...text])
}

/**
 * Even entries are bars, odd ones are spaces that only move the start on. Pattern 2, 1, 1 with
 * 2-dot modules and a quiet zone of 20 gives bars at 20, 4 wide, and at 26, 2 wide.
 */
function barsOf(pattern: readonly number[], { quietZoneDot, moduleDot }: SymbolPlace): DotSpan[] {
  const bars: DotSpan[] = []
  let startDot = quietZoneDot
  pattern.forEach((width, index) => {
    const widthDot = width * moduleDot
    if (index % 2 === 0) bars.push({ startDot, widthDot })
    startDot += widthDot
  })
  return bars
}
