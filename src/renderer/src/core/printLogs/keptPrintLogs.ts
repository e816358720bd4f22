import { appConfig } from '@/config/appConfig'
import type { PrintLog } from '../document/records'
import { readLogSerial } from '../serial/logSerial'

/** As many as a project may hold. The oldest of them keep their times and totals only. */
export function keptPrintLogs(logs: readonly PrintLog[]): PrintLog[] {
  const kept = logs.slice(-appConfig.printLogLimit)
  const withRows = firstWithRows(kept.map(loggedRowsOf))
  return kept.map((log, index) => (index < withRows ? withoutRows(log) : log))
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
