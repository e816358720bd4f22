import { isRecord } from '../document/jsonRecord'
import type { PrintJobReport } from './jobReport'

/**
 * A report with each of its long lists on a line of its own. Whoever prints one sheet many times has
 * the same lists in many reports, and equal lines are found without reading them.
 */
export function reportLines(report: PrintJobReport): string[] {
  const { rows, rowSnapshots = null, submissionOrder = null, labelTexts = null, ...rest } = report
  const rowIds = rows.map(({ rowId }) => rowId)
  const cells = rows.map(({ qtyCellAtStart }) => qtyCellAtStart)
  const pieces = rows.map(({ plannedPieces }) => plannedPieces)
  const lines = [rest, rowIds, cells, pieces, rowSnapshots, submissionOrder, labelTexts]
  return lines.map((line) => JSON.stringify(line))
}

/** Of a file, and so unchecked. */
export function reportOfLines([rest, ...lists]: readonly unknown[]): unknown {
  const [rowIds, cells, pieces, rowSnapshots, submissionOrder, labelTexts] = lists
  if (!isRecord(rest) || !Array.isArray(rowIds) || !Array.isArray(cells) || !Array.isArray(pieces))
    return null
  return {
    ...rest,
    ...(rowSnapshots !== null && { rowSnapshots }),
    ...(submissionOrder !== null && { submissionOrder }),
    ...(labelTexts !== null && { labelTexts }),
    rows: rowIds.map((rowId: unknown, index) => ({
      rowId,
      qtyCellAtStart: cells[index],
      plannedPieces: pieces[index],
    })),
  }
}
