import { clamp } from '../clamp'
import type { CellPosition } from './cellRange'

/** What can be selected at the moment. */
export interface SelectionLimits {
  /** All rows shown, with that of the column names. */
  readonly rowCount: () => number
  readonly colCount: () => number
  /** One cell may stand below the last row: what is written there becomes a new row. */
  readonly hasNewRow?: boolean
  /** And one beside the last column, for those who may begin a new one. */
  readonly hasNewColumn?: () => boolean
  /** Without it every cell counts as empty. */
  readonly hasContent?: (row: number, col: number) => boolean
}

/** The nearest cell that can be selected; null in a grid without cells. */
export function clampCell(limits: SelectionLimits, row: number, col: number): CellPosition | null {
  const lastRow = limits.rowCount() - 1
  const lastCol = limits.colCount() - 1
  if (lastRow < 0 || lastCol < 0) return null
  return { row: clampIndex(row, lastRow), col: clampIndex(col, lastCol) }
}

function clampIndex(value: number, max: number): number {
  if (!Number.isFinite(value)) return 0
  return clamp(Math.trunc(value), 0, max)
}

/**
 * Where Ctrl with an arrow key leads: to the far end of a filled block, else to the next filled
 * cell or the edge. Null where there is nowhere to go.
 */
export function jumpTarget(
  limits: SelectionLimits,
  from: CellPosition,
  deltaRow: number,
  deltaCol: number,
): CellPosition | null {
  if (deltaRow === 0 && deltaCol === 0) return null
  const rowCount = limits.rowCount()
  const colCount = limits.colCount()
  const step = ({ row, col }: CellPosition) => ({ row: row + deltaRow, col: col + deltaCol })
  const isInside = ({ row, col }: CellPosition) =>
    row >= 0 && row < rowCount && col >= 0 && col < colCount
  const isFilled = ({ row, col }: CellPosition) => limits.hasContent?.(row, col) ?? false

  let target = step(from)
  if (!isInside(target)) return null
  const isInBlock = isFilled(from) && isFilled(target)
  for (let next = step(target); isInside(next); next = step(next)) {
    if (isInBlock ? !isFilled(next) : isFilled(target)) break
    target = next
  }
  return target
}

/** Column 0 in a row without content. */
export function lastFilledColumn(limits: SelectionLimits, row: number): number {
  for (let col = limits.colCount() - 1; col > 0; col--) {
    if (limits.hasContent?.(row, col)) return col
  }
  return 0
}
