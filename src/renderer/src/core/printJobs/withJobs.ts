import { usedQuantityPatches } from '../autoClear/usedQuantities'
import type { Project } from '../document/records'
import { furthestPosition } from '../serial/rowOrigin'
import { readSerialContinuation, SERIAL_CONTINUATION_KEY } from '../serial/serialConfig'
import type { JobSum } from './jobSum'

/** The project of a file, once it has been told of jobs that ended without its page. */
export function withJobs(
  project: Project,
  { records, numbers, quantities }: JobSum,
  { clearsQuantities }: { readonly clearsQuantities: boolean },
): Project {
  const { sheet, printConfig, printLogs } = project
  const { enabled, nextPieceIndex, nextRowIndex } = readSerialContinuation(printConfig)
  const known = { pieceIndex: nextPieceIndex, rowIndex: nextRowIndex }
  const next = enabled && numbers ? furthestPosition(numbers, known) : known
  const rows = [...sheet.rows]
  const patches = usedQuantityPatches(quantities, sheet, printConfig.qtyColumnKey)
  for (const { rowIndex, colIndex, value } of clearsQuantities ? patches : []) {
    const row = rows[rowIndex]
    if (row) rows[rowIndex] = { ...row, cells: row.cells.with(colIndex, value) }
  }
  const serialContinuation = {
    enabled,
    nextPieceIndex: next.pieceIndex,
    nextRowIndex: next.rowIndex,
  }
  return {
    ...project,
    sheet: { ...sheet, rows },
    printConfig: {
      ...printConfig,
      ...(enabled && { [SERIAL_CONTINUATION_KEY]: serialContinuation }),
    },
    printLogs: [...printLogs, ...records],
  }
}
