import { printRules } from '@/config/printRules'
import type { BarcodeStyle, LabelElement } from '@/core/document/records'
import type { MmSize } from '@/core/geometry/mmRect'
import { dotToMm } from '@/core/units'
import type { BarcodeRemedy, BarcodeSizeInput } from '../barcodeSize'
import { measureBarcode } from './barcode'
import { symbolOptions } from './barcodeElement'
import { measureInBox } from './codeReach'

export type BarcodeSizeMetrics = Omit<BarcodeSizeInput, 'symbology'>

/** What `validateBarcodeSize` judges, for the check before a print and for whoever designs the label. */
export function printedBarcodeSize(
  element: LabelElement,
  style: BarcodeStyle,
  content: string,
  label: Pick<MmSize, 'width'>,
): BarcodeSizeMetrics | null {
  const metrics = measureInBox(element, style, content)
  if (!metrics) return null
  const { moduleDot, quietZoneDot, barHeightDot, tooNarrow, tooShort } = metrics
  const { minModuleWidth } = printRules.symbology[style.symbology ?? 'code128']
  return {
    moduleWidthDot: moduleDot,
    quietZoneModules: quietZoneDot / moduleDot,
    heightMm: dotToMm(barHeightDot),
    // No frame makes room for what is wider than the label.
    tooNarrow: tooNarrow && metrics.widthMm <= label.width,
    tooShort,
    ...(moduleDot < minModuleWidth && { remedy: remedyFor(element, style, content, label) }),
  }
}

function remedyFor(
  { name: elementName }: LabelElement,
  style: BarcodeStyle,
  content: string,
  label: Pick<MmSize, 'width'>,
): BarcodeRemedy | undefined {
  const { minModuleWidth, minQuietModules } = printRules.symbology[style.symbology ?? 'code128']
  const options = { ...symbolOptions(content, style), heightMm: style.barHeight }
  const needed = measureBarcode({ ...options, moduleWidth: minModuleWidth })
  if (!needed) return undefined
  // The white beyond what the symbology asks for may hang over the label's edge.
  const spareDot = needed.quietZoneDot - minQuietModules * minModuleWidth
  const leastWidthMm = needed.widthMm - 2 * dotToMm(spareDot)
  return {
    elementName,
    neededWidthMm: Math.ceil(needed.widthMm * 10) / 10,
    labelWidthMm: leastWidthMm > label.width ? label.width : null,
  }
}
