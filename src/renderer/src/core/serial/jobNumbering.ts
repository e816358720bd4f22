import type { JobSerial } from './jobSerial'
import { originsById, type PiecePosition, type RowOrigin } from './rowOrigin'

type NumberingStart = Pick<JobSerial, 'pieceOffset' | 'rowOffset' | 'rows'>

/** Row numbers count every row of the job, piece numbers only what prints. */
export function rowOriginsFor(
  serial: NumberingStart,
  rows: readonly { readonly id: string }[],
  counts: readonly number[],
): RowOrigin[] {
  const replayed = originsById(serial.rows ?? [])
  let pieceStart = serial.pieceOffset
  return rows.map(({ id }, index) => {
    const pieceSpan = wholePieces(counts[index])
    const origin = replayed.get(id) ?? {
      rowId: id,
      pieceStart,
      pieceSpan,
      rowIndex: serial.rowOffset + index,
    }
    pieceStart += pieceSpan
    return origin
  })
}

/** Where the next job starts, also after one that stopped half way. */
export function nextSerialStart(
  serial: NumberingStart,
  plannedPerRow: readonly number[],
  submittedPieces: number,
): PiecePosition {
  const submitted = Number.isFinite(submittedPieces) ? wholePieces(submittedPieces) : 0
  const counts = plannedPerRow.map(wholePieces)
  const planned = counts.reduce((sum, count) => sum + count, 0)
  const isComplete = planned > 0 && submitted >= planned
  return {
    pieceIndex: serial.pieceOffset + Math.min(submitted, planned),
    rowIndex: serial.rowOffset + (isComplete ? counts.length : startedRows(counts, submitted)),
  }
}

/** Up to the last row of which at least one piece was submitted. */
function startedRows(counts: readonly number[], submitted: number): number {
  let piecesBefore = 0
  let rowsUsed = 0
  counts.forEach((count, index) => {
    if (count > 0 && piecesBefore < submitted) rowsUsed = index + 1
    piecesBefore += count
  })
  return rowsUsed
}

function wholePieces(count = 0): number {
  return Math.max(0, Math.floor(count))
}
