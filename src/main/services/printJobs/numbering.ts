import type { PrintJobHome, PrintJobReport } from '@bridge/records'
import { numbersUsedBy } from '@/core/printJobs/jobReport'
import { readJobSerial } from '@/core/serial/jobSerial'
import { furthestPosition, type PiecePosition } from '@/core/serial/rowOrigin'

/**
 * How far the running numbers of each project are used up. A window plans its job from what it knows,
 * and that may be older than the end of the last one.
 */
export function createNumbering() {
  const used = new Map<string, PiecePosition>()

  /** Null when the job may start where it wants to. */
  function laterStart(report: PrintJobReport, home: PrintJobHome): PiecePosition | null {
    const serial = readJobSerial(report.serial)
    const next = used.get(keyOf(report, home))
    if (!report.continuesNumbers || !serial || serial.rows || !next) return null
    const { pieceOffset: pieceIndex, rowOffset: rowIndex } = serial
    const isLater = next.pieceIndex > pieceIndex || next.rowIndex > rowIndex
    return isLater ? furthestPosition(next, { pieceIndex, rowIndex }) : null
  }

  function noteUsed(report: PrintJobReport, home: PrintJobHome): void {
    const next = report.continuesNumbers ? numbersUsedBy(report)?.next : null
    const key = keyOf(report, home)
    if (next) used.set(key, furthestPosition(next, used.get(key) ?? next))
  }

  return { laterStart, noteUsed }
}

/** Where the user has said anew where the numbers begin, those before do not count. */
function keyOf({ numberSeries }: PrintJobReport, { path, createdAt }: PrintJobHome): string {
  return JSON.stringify([path, createdAt, numberSeries])
}
