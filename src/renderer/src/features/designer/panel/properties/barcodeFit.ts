import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { formatNumber } from '@/controls/numberField'
import { clamp } from '@/core/clamp'
import type { BarcodeFit } from '@/core/document/records'
import type { ElementPatch } from '@/core/elements/normalizeElement'
import type { MmSize } from '@/core/geometry/mmRect'
import { dotToMm, roundMm } from '@/core/units'
import { isBeyondBox } from '@/core/rendering/barcodes/barcodeMetrics'
import type { BarcodeFitMeasure } from '@/core/rendering/barcodes/codeFit'

interface FitWarning {
  readonly tone: 'warning' | 'danger'
  readonly text: string
}

const texts = scene.designer.barcodeGroup
const { minModuleWidth, maxModuleWidth, minBarcodeHeightMm } = printRules

/** Changes the way a barcode gets its size, and keeps that size as well as the new way allows. */
export function fitConversion(fit: BarcodeFit, measured: BarcodeFitMeasure): ElementPatch {
  if (fit === 'stretch') {
    const { neededWidthMm, neededHeightMm } = measured
    return { width: roundMm(neededWidthMm), height: roundMm(neededHeightMm), barcode: { fit } }
  }
  const moduleWidth = clamp(measured.moduleDot, minModuleWidth, maxModuleWidth)
  const barHeight = Math.max(minBarcodeHeightMm, roundMm(measured.barHeightMm))
  return { barcode: { fit, moduleWidth, barHeight } }
}

/** What becomes of the bars of a barcode that follows its box. */
export function stretchReadings({ moduleDot, barHeightMm }: BarcodeFitMeasure): string[] {
  const moduleMm = roundMm(dotToMm(moduleDot)).toFixed(2)
  return [
    texts.effectiveModuleText(formatNumber(moduleDot), moduleMm),
    texts.barHeightText(formatNumber(barHeightMm)),
  ]
}

/** With what a print would refuse of the barcode's size. */
export function stretchWarnings(
  measured: BarcodeFitMeasure,
  box: MmSize,
  label: MmSize,
  refusals: readonly string[],
): FitWarning[] {
  const { overflow, neededWidthMm, neededHeightMm, barHeightMm } = measured
  const fitsLabel = neededWidthMm <= label.width
  const failures = [
    overflow && fitsLabel && isBeyondBox(neededWidthMm, box.width) && texts.tooNarrowHint,
    overflow && isBeyondBox(neededHeightMm, box.height) && texts.tooShortHint,
    ...refusals,
  ].filter((text) => text !== false)
  if (failures.length > 0) return failures.map((text) => ({ tone: 'danger', text }))
  if (barHeightMm >= minBarcodeHeightMm) return []
  const text = texts.shortBarHint(formatNumber(barHeightMm), minBarcodeHeightMm)
  return [{ tone: 'warning', text }]
}
