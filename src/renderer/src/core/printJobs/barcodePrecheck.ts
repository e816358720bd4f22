import type { BarcodeStyle, BarcodeSymbology, LabelElement } from '../document/records'
import { validateBarcode, type BarcodeValidationSettings } from '../rendering/barcodeContent'
import { measureBarcode, measureStretchedBarcode } from '../rendering/barcodes/barcode'
import { symbolOptions } from '../rendering/barcodes/barcodeElement'
import type { SymbolMetrics } from '../rendering/barcodes/barcodeMetrics'
import type { BarcodeSizeInput } from '../rendering/barcodeSize'
import { barcodeValue } from '../rendering/barcodeValue'
import { renderRefusalOf } from '../rendering/renderRefusal'
import { dotToMm } from '../units'
import { printableRows, type PrecheckRows } from './precheckRows'
import { readsCell } from './requiredFields'

export type BarcodeSizeMetrics = Required<Omit<BarcodeSizeInput, 'symbology'>>

export interface BarcodePrecheckRow {
  readonly rowNumber: number
  readonly rowId?: string
  readonly elementId: string
  readonly symbology: BarcodeSymbology
  /** Empty for a source that differs from piece to piece or from day to day: it is not checked. */
  readonly value: string
  readonly size: BarcodeSizeMetrics | null
  /** Why a content that passed the rules of its symbology cannot be drawn, or not in this style. */
  readonly refusal?: string
}

export interface BarcodePrecheckInput extends PrecheckRows {
  readonly elements: readonly LabelElement[]
  readonly settings?: BarcodeValidationSettings
}

/** Needs the barcode encoder. */
export function buildBarcodePrecheckRows(input: BarcodePrecheckInput): BarcodePrecheckRow[] {
  const { columns, settings } = input
  const elements = input.elements.filter(({ type, barcode }) => type === 'barcode' && barcode)
  if (elements.length === 0) return []
  const position = { pieceIndex: 0, rowIndex: 0, today: new Date() }
  return printableRows(input).flatMap((row) =>
    elements.map((element) => {
      const isChecked = element.source.mode === 'static' || readsCell(element.source)
      const value = isChecked ? barcodeValue(element, { row, columns, ...position }) : ''
      return {
        rowNumber: row.rowNumber,
        rowId: row.rowId,
        elementId: element.id,
        symbology: element.barcode?.symbology ?? 'code128',
        value,
        ...sizeOrRefusal(element, value, settings),
      }
    }),
  )
}

/** Null for a content that is empty or not valid. */
export function barcodeSize(
  element: LabelElement,
  value: string,
  settings?: BarcodeValidationSettings,
): BarcodeSizeMetrics | null {
  const style = element.barcode
  if (!style) return null
  const { valid, completedValue } = validateBarcode(style.symbology ?? 'code128', value, settings)
  if (!valid) return null
  const measure = style.fit === 'stretch' ? stretchedSize : fixedSize
  return measure(element, style, completedValue)
}

function sizeOrRefusal(element: LabelElement, value: string, settings?: BarcodeValidationSettings) {
  try {
    return { size: barcodeSize(element, value, settings) }
  } catch (error) {
    const refusal = renderRefusalOf(error)
    if (refusal === null) throw error
    return { size: null, refusal }
  }
}

function stretchedSize({ width, height }: LabelElement, style: BarcodeStyle, content: string) {
  const options = { ...symbolOptions(content, style), boxWidthMm: width, boxHeightMm: height }
  const metrics = measureStretchedBarcode(options)
  if (!metrics) return null
  const { moduleDot, tooNarrow, tooShort } = metrics
  return { ...barsOf(metrics, moduleDot), tooNarrow, tooShort }
}

function fixedSize({ width, height }: LabelElement, style: BarcodeStyle, content: string) {
  const { moduleWidth, barHeight: heightMm } = style
  const metrics = measureBarcode({ ...symbolOptions(content, style), moduleWidth, heightMm })
  if (!metrics) return null
  const fit = { tooNarrow: metrics.widthMm > width, tooShort: metrics.heightMm > height }
  return { ...barsOf(metrics, moduleWidth), ...fit }
}

function barsOf({ quietZoneDot, barHeightDot }: SymbolMetrics, moduleWidthDot: number) {
  const quietZoneModules = quietZoneDot / moduleWidthDot
  return { moduleWidthDot, quietZoneModules, heightMm: dotToMm(barHeightDot) }
}
