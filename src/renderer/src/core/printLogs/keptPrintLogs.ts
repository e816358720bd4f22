import { appConfig } from '@/config/appConfig'
import type { PrintLog } from '../document/records'
import { logRowOrigins, quantityAt, readLogSerial } from '../serial/logSerial'

/**
 * As many as a project may hold. Where their rows are too many, those without labels go first. Then
 * the oldest records keep their times and totals only.
 */
export function keptPrintLogs(logs: readonly PrintLog[]): PrintLog[] {
  const whole = logs.slice(-appConfig.printLogLimit)
  const hasRoom = firstWithRows(whole.map(loggedRowsOf)) === 0
  // The last job is what its user has just printed, whole.
  const kept = hasRoom ? whole : [...whole.slice(0, -1).map(withPrintedRows), ...whole.slice(-1)]
  const withRows = firstWithRows(kept.map(loggedRowsOf))
  return kept.map((log, index) => (index < withRows ? withoutRows(log) : log))
}

/**
 * Only of a job that is through. What another has left may need new numbers, which its record tells as
 * long as it names no origins of its own; and reprints have no other rows.
 */
function withPrintedRows(log: PrintLog): PrintLog {
  const { rowQuantities, rowSnapshots, status, reprintOf } = log
  const serial = readLogSerial(log)
  const isWhole = status === 'completed' && reprintOf === null
  if (!isWhole || !serial || !rowQuantities?.includes(0)) return log
  const isPrinted = (_: unknown, index: number) => quantityAt(log, index) > 0
  const rowIds = log.rowIds.filter(isPrinted)
  const printed = new Set(rowIds)
  return {
    ...log,
    rowIds,
    rowQuantities: rowQuantities.filter(isPrinted),
    ...(rowSnapshots && { rowSnapshots: rowSnapshots.filter(({ rowId }) => printed.has(rowId)) }),
    // Row numbers count the others, too.
    serial: { ...serial, rows: logRowOrigins(log)?.filter(isPrinted) },
  }
}

/** The first record that keeps its rows. The records have so many, oldest first. */
function firstWithRows(rowCounts: readonly number[]): number {
  let rowsLeft = appConfig.loggedRowLimit
  const lastWithoutRows = rowCounts.findLastIndex((count) => (rowsLeft -= count) < 0)
  // The rest of the last job may still have to be printed, however large it was.
  return Math.min(lastWithoutRows + 1, rowCounts.length - 1)
}

export function hasLostRows({ rowIds, plannedPieces }: PrintLog): boolean {
  return rowIds.length === 0 && plannedPieces > 0
}

/** A job with several templates lists each row once for each of them. */
function loggedRowsOf({ rowIds, submissionOrder = [] }: PrintLog): number {
  return Math.max(rowIds.length, submissionOrder.length)
}

function withoutRows(log: PrintLog): PrintLog {
  if (log.rowIds.length === 0) return log
  const { rowSnapshots: _snapshots, submissionOrder: _order, newPieces: _pieces, ...kept } = log
  const { rows: _rows, ...serial } = readLogSerial(log) ?? {}
  return { ...kept, rowIds: [], rowQuantities: [], ...(kept.serial !== undefined && { serial }) }
}
