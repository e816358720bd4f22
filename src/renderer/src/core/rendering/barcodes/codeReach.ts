/*
 * Measures a code against its element's box and works out which rectangle of the label it really
 * needs. `measureInBox` sizes a barcode by its style; `codeReach` then takes barcode or QR metrics
 * and cuts off the quiet zone beyond the required minimum. Sizes are reckoned in printer dots and
 * turned into millimetres only for the final rectangle.
 */
import { printRules } from '@/config/printRules'
import type { BarcodeStyle, LabelElement } from '@/core/document/records'
import type { MmPoint, MmRect } from '@/core/geometry/mmRect'
import { dotToMm } from '@/core/units'
import { measureBarcode, measureStretchedBarcode } from './barcode'
import { symbolOptions } from './barcodeElement'
import { isBeyondBox, placeOnDots, textRestDotFor, type SymbolMetrics } from './barcodeMetrics'
import { measureQRCode } from './qrcode'

/** A barcode as its element's style sizes it, compared with the element's box. */
interface MeasuredBarcode extends SymbolMetrics {
  /** A fraction for a stretched barcode. */
  readonly moduleDot: number
  readonly tooNarrow: boolean
  readonly tooShort: boolean
}

/**
 * A stretched barcode gets its module width from the box. Otherwise the style fixes module width
 * and bar height, the symbol may outgrow the box, and the two flags say in which direction. Null
 * when there is nothing to measure.
 */
export function measureInBox(
  { width, height }: Pick<LabelElement, 'width' | 'height'>,
  style: BarcodeStyle,
  content: string,
): MeasuredBarcode | null {
  const symbol = symbolOptions(content, style)
  if (style.fit === 'stretch') {
    return measureStretchedBarcode({ ...symbol, boxWidthMm: width, boxHeightMm: height })
  }
  const { moduleWidth, barHeight } = style
  const metrics = measureBarcode({ ...symbol, moduleWidth, heightMm: barHeight })
  if (!metrics) return null
  return {
    ...metrics,
    moduleDot: moduleWidth,
    tooNarrow: isBeyondBox(metrics.widthMm, width),
    tooShort: isBeyondBox(metrics.heightMm, height),
  }
}

/**
 * The part of the label that a code needs: its ink, and as much white around it as its kind asks for.
 * The rest of its quiet zone may hang over the edge.
 */
export function codeReach(element: LabelElement, content: string): MmRect | null {
  return element.type === 'qrcode' ? qrcodeReach(element, content) : barcodeReach(element, content)
}

function barcodeReach(element: LabelElement, content: string): MmRect | null {
  const { barcode: style } = element
  const metrics = style ? measureInBox(element, style, content) : null
  if (!style || !metrics) return null
  const { symbology = 'code128', showText, textSize } = style
  const { quietZoneDot, moduleDot } = placeOnDots(metrics)
  // The spare quiet zone on one side, in dots. With a quiet zone of 30 dots, 2-dot modules and a
  // minimum of 10 modules, 30 - 20 leaves 10 dots that may hang over.
  const side = quietZoneDot - printRules.symbology[symbology].minQuietModules * moduleDot
  // A DataMatrix has its quiet zone above and below as well; the bars of the other symbologies
  // have none there, so nothing is cut.
  const top = symbology === 'datamatrix' ? side : 0
  const bottom = showText ? textRestDotFor(textSize) : top
  return withoutMargins(element, metrics, { side, top, bottom })
}

function qrcodeReach(element: LabelElement, content: string): MmRect | null {
  const { qrcode: style } = element
  const size = style ? measureQRCode({ ...style, content }) : null
  if (!style || !size) return null
  // Never negative, since `measureQRCode` throws for fewer quiet modules than the minimum. With 6
  // quiet modules, a minimum of 4 and 3-dot modules it is 6 dots.
  const margin = (style.quietModules - printRules.qrcode.minQuietModules) * style.moduleWidth
  const square = { widthDot: size.sizeDot, heightDot: size.sizeDot }
  return withoutMargins(element, square, { side: margin, top: margin, bottom: margin })
}

/**
 * The corner moves inwards by one margin, but the width loses the side margin twice. The size
 * comes from the symbol, not from the element's box.
 */
function withoutMargins(
  { x, y }: MmPoint,
  { widthDot, heightDot }: Pick<SymbolMetrics, 'widthDot' | 'heightDot'>,
  { side, top, bottom }: { side: number; top: number; bottom: number },
): MmRect {
  return {
    x: x + dotToMm(side),
    y: y + dotToMm(top),
    width: dotToMm(widthDot - 2 * side),
    height: dotToMm(heightDot - top - bottom),
  }
}
