/*
 * Decides whether a planned job may start, and says why not. precheck turns plain facts about
 * template, quantity, printer and data into coded blocks and warnings, and keeps the single
 * barcode and required-field issues beside them. blockingReasonsOf then picks from that result
 * what the user reads. Everything is computed from the arguments; no state is kept between calls.
 */
import { scene } from '@/config/scene'
import { printPrecheckMessage, type PrecheckIssue } from '@/utils/errorMessages'
import { validateBarcode } from '../rendering/barcodeContent'
import { validateBarcodeSize } from '../rendering/barcodeSize'
import type { BarcodePrecheckRow } from './barcodePrecheck'
import type { RequiredFieldIssue } from './requiredFields'

export interface PrecheckInput {
  readonly hasTemplate: boolean
  readonly templateElementCount: number
  readonly totalPieces: number
  readonly availablePrinters: readonly string[]
  /**
   * Null raises no block of its own: only a chosen name that is not in the list counts as missing.
   */
  readonly selectedPrinterName: string | null
  /** The key of the chosen quantity column when that is gone, else null. */
  readonly lostQtyColumnKey: string | null
  /** Labels whose rendering reported problems; 0 where nothing was rendered. */
  readonly issueCount: number
  /** In millimetres, like the next. */
  readonly labelWidth: number
  readonly printerMaxWidth: number
  /**
   * When this or the next list is left out, it counts as empty and raises nothing.
   */
  readonly barcodeRows?: readonly BarcodePrecheckRow[]
  readonly requiredFieldIssues?: readonly RequiredFieldIssue[]
}

export interface BarcodeIssue extends Pick<
  BarcodePrecheckRow,
  'rowNumber' | 'rowId' | 'elementId'
> {
  readonly reason: string
}

export interface PrecheckResult {
  /**
   * True exactly when blocks is empty; warnings have no say.
   */
  readonly canProceed: boolean
  readonly blocks: readonly PrecheckIssue[]
  readonly warnings: readonly PrecheckIssue[]
  readonly barcodeIssues: readonly BarcodeIssue[]
  readonly requiredFieldIssues: readonly RequiredFieldIssue[]
}

/** Blocks keep a job from starting; warnings are only shown. */
export function precheck(input: PrecheckInput): PrecheckResult {
  const { availablePrinters, selectedPrinterName: printerName, issueCount } = input
  const { lostQtyColumnKey: columnName } = input
  const { labelWidth, printerMaxWidth, barcodeRows = [], requiredFieldIssues = [] } = input
  const barcodeIssues = barcodeIssuesOf(barcodeRows)
  const isPrinterMissing = printerName !== null && !availablePrinters.includes(printerName)
  // The order is kept up to the user, who reads the blocks from the top. The last two have the
  // same code, so data-issues-present can stand here twice, once for each kind of fault.
  const blocks = raised([
    !input.hasTemplate && { kind: 'template-missing' },
    // This stands before the next, which is its consequence.
    columnName !== null && { kind: 'quantity-column-invalid', columnName },
    input.totalPieces <= 0 && { kind: 'nothing-to-print' },
    availablePrinters.length === 0 && { kind: 'no-available-printers' },
    isPrinterMissing && { kind: 'selected-printer-missing', printerName },
    faultyRows(requiredFieldIssues),
    faultyRows(barcodeIssues),
  ])
  // A label exactly as wide as the printer's limit raises no warning.
  const isTooWide = labelWidth > printerMaxWidth
  const warnings = raised([
    input.templateElementCount <= 0 && { kind: 'template-empty' },
    issueCount > 0 && { kind: 'data-issues-present', issueCount },
    isTooWide && { kind: 'label-width-exceeds-printer', labelWidth, printerMaxWidth },
  ])
  return { canProceed: blocks.length === 0, blocks, warnings, barcodeIssues, requiredFieldIssues }
}

/** For the user, the most exact first: a row number helps more than a count. */
export function blockingReasonsOf(result: PrecheckResult): string[] {
  const { barcodeIssues, requiredFieldIssues, blocks } = result
  // Barcode issues hide all other blocks: with a faulty barcode and no printer, only the barcode
  // is named until it is put right.
  if (barcodeIssues.length > 0) {
    const { issueAtRow } = scene.barcode.validation
    return barcodeIssues.map(({ rowNumber, reason }) => issueAtRow(rowNumber, reason))
  }
  if (requiredFieldIssues.length > 0) return [scene.requiredFields.blocked(requiredFieldIssues)]
  return blocks.map(printPrecheckMessage)
}

type Finding = PrecheckIssue['params'] | false

function raised(findings: readonly Finding[]): PrecheckIssue[] {
  // A check that did not apply is false and drops out; the code repeats the kind of its
  // parameters.
  return findings.flatMap((params) => (params ? { code: params.kind, params } : []))
}

function faultyRows(issues: readonly { readonly rowNumber: number }[]): Finding {
  // Counts rows, not issues: issues in rows 3, 3 and 5 give 2. Without any, the result is false,
  // which raised leaves out.
  const issueCount = new Set(issues.map(({ rowNumber }) => rowNumber)).size
  return issueCount > 0 && { kind: 'data-issues-present', issueCount }
}

/** Each once, though a row's first and last label often share them. */
export function barcodeIssuesOf(rows: readonly BarcodePrecheckRow[]): BarcodeIssue[] {
  const issues = new Map<string, BarcodeIssue>()
  for (const row of rows) {
    const { rowNumber, rowId, elementId, symbology, isCutByEdge } = row
    const cut = isCutByEdge ? [scene.barcode.validation.cutByEdge(symbology)] : []
    for (const reason of [...contentReasons(row), ...cut]) {
      // The key joins row, element and reason, so one element can still have several different
      // reasons. A repeated key keeps its first place in the order.
      issues.set(`${rowNumber} ${elementId} ${reason}`, { rowNumber, rowId, elementId, reason })
    }
  }
  return [...issues.values()]
}

/** A blank barcode is a matter for the required fields. */
function contentReasons(row: BarcodePrecheckRow): readonly string[] {
  const { symbology, value, size, refusal, validation } = row
  // This skips the size as well; only a cut by the edge can still be reported for an empty value.
  if (value === '') return []
  // The size of a QR Code is not checked against its box, so one that outgrows it passes unless
  // the label's edge cuts it.
  if (symbology === 'qrcode') return refusal ? [refusal] : []
  // The refusal counts only when the validation has no reason of its own, so the content gives one
  // reason at most.
  const contentReason = validateBarcode(symbology, value, validation).reason ?? refusal
  const sizeReasons = size ? validateBarcodeSize({ symbology, ...size }).reasons : []
  return contentReason ? [contentReason, ...sizeReasons] : sizeReasons
}
