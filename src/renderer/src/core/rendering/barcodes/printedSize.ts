import { printRules } from '@/config/printRules'
import type { BarcodeStyle, LabelElement } from '@/core/document/records'
import type { MmSize } from '@/core/geometry/mmRect'
import { dotToMm } from '@/core/units'
import type { BarcodeRemedy, BarcodeSizeInput } from '../barcodeSize'
import { codeReach, measureInBox } from './codeReach'

export type BarcodeSizeMetrics = Omit<BarcodeSizeInput, 'symbology'>

/** What `validateBarcodeSize` judges, for the check before a print and for whoever designs the label. */
export function printedBarcodeSize(
  element: LabelElement,
  style: BarcodeStyle,
  content: string,
  label: MmSize,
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
  element: LabelElement,
  style: BarcodeStyle,
  content: string,
  label: MmSize,
): BarcodeRemedy | undefined {
  const { symbology = 'code128' } = style
  const moduleWidth = printRules.symbology[symbology].minModuleWidth
  const printing = { ...element, barcode: { ...style, fit: 'module' as const, moduleWidth } }
  const needed = measureInBox(printing, printing.barcode, content)
  // The white beyond what the symbology asks for may hang over the label's edge.
  const least = codeReach(printing, content)
  if (!needed || !least) return undefined
  const hasSquareModules = symbology === 'datamatrix'
  const isTooLow = hasSquareModules && least.height > label.height
  return {
    elementName: element.name,
    neededWidthMm: roundUp(needed.widthMm),
    neededHeightMm: hasSquareModules ? roundUp(needed.heightMm) : null,
    narrowLabel:
      least.width > label.width
        ? { side: '宽', mm: label.width }
        : isTooLow
          ? { side: '高', mm: label.height }
          : null,
  }
}

/** Boxes are measured in tenths. */
const roundUp = (mm: number) => Math.ceil(mm * 10) / 10
