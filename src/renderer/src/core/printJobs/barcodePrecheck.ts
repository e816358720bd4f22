import { scene } from '@/config/scene'
import type { BarcodeSymbology, LabelElement } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'
import type { MmSize } from '../geometry/mmRect'
import { isWithin } from '../rendering/beyondEdge'
import { validateBarcode, type BarcodeValidationSettings } from '../rendering/barcodeContent'
import { ifEncodable } from '../rendering/barcodes/codeFit'
import { codeReach } from '../rendering/barcodes/codeReach'
import { measureQRCode } from '../rendering/barcodes/qrcode'
import { printedBarcodeSize, type BarcodeSizeMetrics } from '../rendering/barcodes/printedSize'
import { barcodeValue } from '../rendering/barcodeValue'
import { renderRefusalOf } from '../rendering/renderRefusal'
import { piecePosition, type RowOrigin } from '../serial/rowOrigin'
import type { JobLayout } from './jobLayout'
import type { LabelPlan } from './planLabels'
import type { PrecheckRow } from './precheckRows'

/** What a barcode or a QR Code holds on a label of one row. */
export interface BarcodePrecheckRow {
  readonly rowNumber: number
  readonly rowId?: string
  readonly elementId: string
  readonly symbology: BarcodeSymbology | 'qrcode'
  readonly value: string
  /** As its template has them. */
  readonly validation: BarcodeValidationSettings
  readonly size: BarcodeSizeMetrics | null
  /** Why a content that passed the rules of its symbology cannot be drawn, or not in this style. */
  readonly refusal?: string
  readonly isCutByEdge: boolean
}

export type CheckedLabels = Pick<LabelPlan, 'layout' | 'checkedRows' | 'serial' | 'origins'>

/** Template by template. Needs the barcode encoder. */
export function buildBarcodePrecheckRows(plan: CheckedLabels): BarcodePrecheckRow[] {
  const { templates, labels } = plan.layout
  return templates.flatMap((template, index) => {
    const label = labels[index]
    return label ? checkTemplate(template, label, plan) : []
  })
}

/**
 * What a start says of the codes that the label's edge would cut, each by its first row. The work
 * pauses after each row. Needs the barcode encoder.
 */
export function* findCutCodes(plan: CheckedLabels): Generator<void, string[]> {
  const { issueAtRow, cutByEdge } = scene.barcode.validation
  const { templates, labels } = plan.layout
  const reasons = new Set<string>()
  for (const [index, { elements }] of templates.entries()) {
    const label = labels[index]
    for (const element of elements) {
      if (!label || !isCodeElement(element)) continue
      const rowNumber = yield* firstCutRow(element, label, plan)
      if (rowNumber !== null) reasons.add(issueAtRow(rowNumber, cutByEdge(symbologyOf(element))))
    }
  }
  return [...reasons]
}

function* firstCutRow(
  element: LabelElement,
  label: MmSize,
  plan: CheckedLabels,
): Generator<void, number | null> {
  const { rows, printableRowIndexes } = plan.checkedRows
  for (const index of printableRowIndexes) {
    const [row, origin] = [rows[index], plan.origins[index]]
    if (!row || !origin) continue
    const contents = lastAndFirst(element, row, origin, plan)
    if (contents.some((content) => isCut(element, content, label))) return row.rowNumber
    yield
  }
  return null
}

function checkTemplate(
  { elements, autoCompleteBarcodeCheckDigit }: JobLayout['templates'][number],
  label: MmSize,
  plan: CheckedLabels,
): BarcodePrecheckRow[] {
  const codes = elements.filter(
    ({ type, barcode, qrcode }) => (type === 'barcode' && barcode) || (type === 'qrcode' && qrcode),
  )
  if (codes.length === 0) return []
  const validation = { autoCompleteCheckDigit: autoCompleteBarcodeCheckDigit }
  const { rows, printableRowIndexes } = plan.checkedRows
  return rows.flatMap((row, index) => {
    const origin = plan.origins[index]
    if (!origin || !printableRowIndexes.has(index)) return []
    return codes.flatMap((element) =>
      lastAndFirst(element, row, origin, plan).map((value) => ({
        rowNumber: row.rowNumber,
        rowId: row.rowId,
        elementId: element.id,
        symbology: symbologyOf(element),
        value,
        validation,
        ...sizeOrRefusal(element, value, validation, label),
        isCutByEdge: isCut(element, value, label),
      })),
    )
  })
}

function symbologyOf({ type, barcode }: LabelElement): BarcodePrecheckRow['symbology'] {
  return type === 'qrcode' ? 'qrcode' : (barcode?.symbology ?? 'code128')
}

/**
 * What the row's last piece holds, and its first: between them a serial has its longest number. The
 * last as a rule, which then says how wide its barcode has to be.
 */
function lastAndFirst(
  element: LabelElement,
  row: PrecheckRow,
  origin: RowOrigin,
  { checkedRows, serial: { today, batchText } }: CheckedLabels,
): string[] {
  const { columns } = checkedRows
  const job = { row, columns, today, ...(batchText !== undefined && { batchText }) }
  const contents = [Math.max(0, origin.pieceSpan - 1), 0].map((indexInRow) =>
    barcodeValue(element, { ...job, ...piecePosition(origin, indexInRow) }),
  )
  return [...new Set(contents)]
}

function isCut(element: LabelElement, content: string, label: MmSize): boolean {
  const reach = ifEncodable(() => codeReach(element, content))
  return reach !== null && !isWithin(reach, label)
}

function sizeOrRefusal(
  element: LabelElement,
  value: string,
  settings: BarcodeValidationSettings,
  label: MmSize,
) {
  try {
    return { size: barcodeSize(element, value, settings, label) }
  } catch (error) {
    const refusal = renderRefusalOf(error)
    if (refusal === null) throw error
    return { size: null, refusal }
  }
}

/** Null for a content that is empty or not valid, and for a QR Code: that may outgrow its box. */
function barcodeSize(
  element: LabelElement,
  value: string,
  settings: BarcodeValidationSettings,
  label: MmSize,
): BarcodeSizeMetrics | null {
  const { barcode: style, qrcode } = element
  if (element.type === 'qrcode') {
    if (qrcode) measureQRCode({ ...qrcode, content: value })
    return null
  }
  if (!style) return null
  const { valid, completedValue } = validateBarcode(style.symbology ?? 'code128', value, settings)
  return valid ? printedBarcodeSize(element, style, completedValue, label) : null
}
