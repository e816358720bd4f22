/*
 * Checks the result of a print job, both the shape of its fields and whether its numbers agree.
 * The assert form throws the caller's messages, and the guard form gives the same verdict as a
 * boolean. Texts, purpose and pieces are tested in turn, and the first failure ends the check.
 */
import type { PreviewPrintJobResult } from '../records'
import { isRecord } from '@/core/document/jsonRecord'
import { isFilledText } from './payloads'
import type { RecordMessages } from './recordMessages'

const FILLED_TEXTS = [
  'jobId',
  'startedAt',
  'finishedAt',
  'printerName',
  'templateId',
  'templateName',
  'labelSize',
]

export function assertPreviewPrintJobResult(
  value: unknown,
  messages: RecordMessages,
): asserts value is PreviewPrintJobResult {
  if (!isRecord(value)) throw new TypeError(messages.notRecord)
  if (!isPreviewPrintJobResult(value)) throw new TypeError(messages.invalid)
}

export function isPreviewPrintJobResult(value: unknown): value is PreviewPrintJobResult {
  return isRecord(value) && hasTexts(value) && hasPurpose(value) && hasPieces(value)
}

function hasTexts(result: Record<string, unknown>): boolean {
  return (
    FILLED_TEXTS.every((field) => isFilledText(result[field])) &&
    typeof result.qtyColumnKey === 'string' &&
    typeof result.barcodeColumnKey === 'string'
  )
}

/**
 * A reprint must name its job, and a print must carry an explicit null; undefined is refused.
 */
function hasPurpose({ purpose, reprintOf, status, rangeMode }: Record<string, unknown>): boolean {
  return (
    (purpose === 'reprint' ? isFilledText(reprintOf) : purpose === 'print' && reprintOf === null) &&
    (status === 'completed' || status === 'stopped' || status === 'failed') &&
    (rangeMode === 'checked' || rangeMode === 'all' || rangeMode === 'rows')
  )
}

/** The rows count the pieces of one template; a job prints every row once with each template. */
function hasPieces(result: Record<string, unknown>): boolean {
  const { multiplier, plannedPieces, submittedPieces, rows, templates } = result
  if (!isWholeFrom(1, multiplier) || !isWholeFrom(1, plannedPieces)) return false
  if (!isWholeFrom(0, submittedPieces) || submittedPieces > plannedPieces) return false
  // The rows are tested before they are summed, so the addition meets whole numbers only.
  if (!Array.isArray(rows) || !rows.every(isJobRow)) return false
  // A missing or empty template list counts as one template.
  const templateCount = Array.isArray(templates) ? Math.max(1, templates.length) : 1
  const rowPieces = rows.reduce((sum, row) => sum + row.plannedPieces, 0)
  // Rows of 2 and 3 pieces with two templates need plannedPieces to be (2 + 3) * 2 = 10. An empty
  // row list sums to 0 and fails, as plannedPieces is at least 1.
  return rowPieces * templateCount === plannedPieces
}

function isJobRow(row: unknown): row is PreviewPrintJobResult['rows'][number] {
  return (
    isRecord(row) &&
    isFilledText(row.rowId) &&
    typeof row.qtyCellAtStart === 'string' &&
    isWholeFrom(0, row.plannedPieces)
  )
}

function isWholeFrom(minimum: number, value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= minimum
}
