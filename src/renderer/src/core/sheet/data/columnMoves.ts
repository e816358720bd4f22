import type { SheetColumn } from '@/core/document/records'
import { reverse, type ColumnPositions } from './matchColumns'

/** For a column's position before a change the one after it; null for a column that is gone. */
type MapIndex = (index: number) => number | null

export interface ColumnMove {
  readonly mapIndex: MapIndex
  /** Whether the column itself stands there, whatever its header; else only its letter has stayed. */
  readonly isSame: (index: number) => boolean
}

/** Where labels find the columns after a change of the sheet. */
export type FindMove = (from: readonly SheetColumn[], to: readonly SheetColumn[]) => ColumnMove

/** After headers were written: the columns stand where they stood. */
export const moveNowhere: FindMove = () => ({ mapIndex: (index) => index, isSame: () => true })

/**
 * In the next of two sheets. A header that is gone may have been changed in its place: its letter
 * stays, unless another column came to stand there.
 */
export function moveToSheet(positionsBefore: ColumnPositions): FindMove {
  return (from, to) => {
    const headers = new Set(to.map(({ name }) => name.trim()).filter(Boolean))
    const positionsAfter = reverse(positionsBefore, from.length)
    return {
      mapIndex(index) {
        const column = from[index]
        // Past the end lie the letters of labels that were made before their sheet.
        if (!column) return index
        const keepsLetter = positionsBefore[index] === null && !headers.has(column.name.trim())
        return positionsAfter[index] ?? (keepsLetter ? index : null)
      },
      isSame: (index) => positionsAfter[index] !== null,
    }
  }
}
