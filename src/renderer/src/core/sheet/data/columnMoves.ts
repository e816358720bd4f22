import type { SheetColumn } from '@/core/document/records'
import { counterparts, reverse, type ColumnPositions } from './matchColumns'

/** For a column's position before a change the one after it; null for a column that is gone. */
type MapIndex = (index: number) => number | null

export interface ColumnMove {
  readonly mapIndex: MapIndex
  /** Whether the column itself stands there, whatever its header; else only its letter has stayed. */
  readonly isSame: (index: number) => boolean
}

/** Where labels find the columns after a change of the sheet. */
export type FindMove = (from: readonly SheetColumn[], to: readonly SheetColumn[]) => ColumnMove

/**
 * In the next of two sheets. A header that is gone may have been changed in its place: its letter
 * stays, unless another column came to stand there.
 */
export function moveToSheet(positionsBefore: ColumnPositions): FindMove {
  return (from, to) => {
    const headers = new Set(to.map(({ name }) => name.trim()).filter(Boolean))
    return moveBy(from, positionsBefore, ({ name }) => !headers.has(name.trim()))
  }
}

/** After headers were written. Several at once are those of a pasted table, one is a correction. */
export const moveToHeaders: FindMove = (from, to) => {
  const written = new Set(writtenHeaders(from, to))
  const kept = to.map((column, index) => (written.size > 1 && written.has(column) ? null : index))
  return moveBy(from, counterparts(from, to, kept), () => true)
}

/** The columns that have another header now. */
export function writtenHeaders(
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
): SheetColumn[] {
  return to.filter(({ name }, index) => name.trim() !== from[index]?.name.trim())
}

function moveBy(
  from: readonly SheetColumn[],
  positionsBefore: ColumnPositions,
  mayKeepLetter: (column: SheetColumn) => boolean,
): ColumnMove {
  const positionsAfter = reverse(positionsBefore, from.length)
  return {
    mapIndex(index) {
      const column = from[index]
      // Past the end lie the letters of labels that were made before their sheet.
      if (!column) return index
      const keepsLetter = positionsBefore[index] === null && mayKeepLetter(column)
      return positionsAfter[index] ?? (keepsLetter ? index : null)
    },
    isSame: (index) => positionsAfter[index] !== null,
  }
}
