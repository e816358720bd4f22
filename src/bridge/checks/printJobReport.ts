import type { PrintJobOutcome, PrintJobReport } from '../records'
import { isRecord } from '@/core/document/jsonRecord'
import { isFilledText } from './payloads'

const FILLED_TEXTS = [
  'jobId',
  'startedAt',
  'finishedAt',
  'printerName',
  'templateId',
  'templateName',
  'labelSize',
]

export function assertPrintJobReport(value: unknown): asserts value is PrintJobReport {
  if (!isRecord(value)) throw new TypeError('打印作业必须是对象')
  if (!isPrintJobReport(value)) throw new TypeError('打印作业缺少有效字段')
}

export function isPrintJobReport(value: unknown): value is PrintJobReport {
  return isRecord(value) && hasTexts(value) && hasPurpose(value) && hasPieces(value)
}

function hasTexts(result: Record<string, unknown>): boolean {
  return (
    FILLED_TEXTS.every((field) => isFilledText(result[field])) &&
    typeof result.qtyColumnKey === 'string' &&
    typeof result.barcodeColumnKey === 'string'
  )
}

function hasPurpose({ purpose, reprintOf, status, rangeMode }: Record<string, unknown>): boolean {
  return (
    (purpose === 'reprint' ? isFilledText(reprintOf) : purpose === 'print' && reprintOf === null) &&
    isStatus(status) &&
    (rangeMode === 'checked' || rangeMode === 'all' || rangeMode === 'rows')
  )
}

export function isPrintJobOutcome(value: unknown): value is PrintJobOutcome {
  return (
    isRecord(value) &&
    isStatus(value.status) &&
    isFilledText(value.finishedAt) &&
    isWholeFrom(0, value.submittedPieces) &&
    isWholeFrom(0, value.doubtfulPieces ?? 0)
  )
}

function isStatus(value: unknown): boolean {
  return value === 'completed' || value === 'stopped' || value === 'failed'
}

/** The rows count the pieces of one template. A reprint may leave out what one of them has had. */
function hasPieces(result: Record<string, unknown>): boolean {
  const { multiplier, plannedPieces, submittedPieces, rows, templates, purpose } = result
  const { doubtfulPieces = 0 } = result
  if (!isWholeFrom(1, multiplier) || !isWholeFrom(1, plannedPieces)) return false
  if (!isWholeFrom(0, submittedPieces) || !isWholeFrom(0, doubtfulPieces)) return false
  if (submittedPieces + doubtfulPieces > plannedPieces) return false
  if (!Array.isArray(rows) || !rows.every(isJobRow)) return false
  const templateCount = Array.isArray(templates) ? Math.max(1, templates.length) : 1
  const rowPieces = rows.reduce((sum, row) => sum + row.plannedPieces, 0)
  const mostPieces = rowPieces * templateCount
  return purpose === 'reprint' ? plannedPieces <= mostPieces : plannedPieces === mostPieces
}

function isJobRow(row: unknown): row is PrintJobReport['rows'][number] {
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
