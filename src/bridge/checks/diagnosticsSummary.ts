/*
 * Limits a diagnostics summary to a fixed set of metadata and refuses anything else.
 * assertDiagnosticsSummary tests the exact set of keys first, then hands the record to
 * hasValidFields, which judges the values. Nested records have exact keys as well, so nothing
 * extra can travel inside a template or column. toSafeText is the counterpart for the side that
 * builds a summary: it reshapes a name so that it fits the rule that isSafeText enforces.
 */
import type { DiagnosticsSummary } from '../records'
import { cutText } from '@/core/cutText'
import { isRecord } from '@/core/document/jsonRecord'
import { hasExactKeys } from './cloudPayloads'

const KEYS = [
  'filePath',
  'rowCount',
  'columnNames',
  'templateCount',
  'currentTemplate',
  'paperWidthMm',
  'paperHeightMm',
  'quantityColumn',
  'barcodeColumn',
]
const MAX_TEXT_LENGTH = 500
const MAX_COLUMNS = 16384

/** The report goes to other people: nothing but these facts may slip into it. */
export function assertDiagnosticsSummary(value: unknown): asserts value is DiagnosticsSummary {
  if (!isRecord(value) || !hasExactKeys(value, KEYS)) {
    throw new TypeError('诊断摘要只允许包含规定的元数据字段')
  }
  if (!hasValidFields(value)) throw new TypeError('诊断摘要字段无效')
}

/**
 * Null is a valid answer for the path, the current template and the two columns; the counts and
 * paper sizes must be there.
 */
function hasValidFields(summary: Record<string, unknown>): boolean {
  const { filePath, columnNames, currentTemplate } = summary
  return (
    (filePath === null || isFilledSafeText(filePath)) &&
    isCount(summary.rowCount) &&
    Array.isArray(columnNames) &&
    columnNames.length <= MAX_COLUMNS &&
    columnNames.every(isSafeText) &&
    isCount(summary.templateCount) &&
    (currentTemplate === null || isTemplate(currentTemplate)) &&
    isLength(summary.paperWidthMm) &&
    isLength(summary.paperHeightMm) &&
    [summary.quantityColumn, summary.barcodeColumn].every(
      (column) => column === null || isColumn(column),
    )
  )
}

function isTemplate(value: unknown): boolean {
  return (
    isRecord(value) &&
    hasExactKeys(value, ['name', 'elementCount']) &&
    isSafeText(value.name) &&
    isCount(value.elementCount)
  )
}

/**
 * The name may be empty, since a header cell can be blank, but the key may not.
 */
function isColumn(value: unknown): boolean {
  return (
    isRecord(value) &&
    hasExactKeys(value, ['key', 'name']) &&
    isFilledSafeText(value.key) &&
    isSafeText(value.name)
  )
}

/** One line of the report: a line break could forge further lines. */
export function isSafeText(value: unknown): boolean {
  return typeof value === 'string' && value.length <= MAX_TEXT_LENGTH && !/[\0\r\n]/.test(value)
}

/** For names that users bring along: a spreadsheet's header may have several lines. */
export function toSafeText(text: string): string {
  // A run of breaks becomes one space, so 'a\r\n\nb' turns into 'a b'. Replacing comes before
  // cutting, so the limit applies to the shortened text.
  return cutText(text.replace(/[\0\r\n]+/g, ' '), MAX_TEXT_LENGTH)
}

function isFilledSafeText(value: unknown): boolean {
  return isSafeText(value) && value !== ''
}

function isCount(value: unknown): boolean {
  return Number.isInteger(value) && Number(value) >= 0
}

/**
 * Unlike a count, a length may be a fraction but not zero; NaN and Infinity fail.
 */
function isLength(value: unknown): boolean {
  return Number.isFinite(value) && Number(value) > 0
}
