import { brand } from '@brands/registry'
import type { SheetColumn } from '@/core/document/records'
import { counterparts, reverse, type ColumnPositions } from './matchColumns'

/** For a column's position before a change the one after it; null for a column that is gone. */
export type MapIndex = (index: number) => number | null

/** Where labels find the columns after a change of the sheet. */
export type FindMove = (from: readonly SheetColumn[], to: readonly SheetColumn[]) => MapIndex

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

/** After headers were written, in the brand that knows columns by these. */
export const moveToHeaders: FindMove = (from, to) => {
  if (brand.features.bindsByColumnLetter) return (index) => index
  const kept = to.map(({ name }, index) =>
    name.trim() === from[index]?.name.trim() ? index : null,
  )
  return moveBy(from, counterparts(from, to, kept), () => true)
}

function moveBy(
  from: readonly SheetColumn[],
  positionsBefore: ColumnPositions,
  mayKeepLetter: (column: SheetColumn) => boolean,
): MapIndex {
  const positionsAfter = reverse(positionsBefore, from.length)
  return (index) => {
    const column = from[index]
    // Past the end lie the letters of labels that were made before their sheet.
    if (!column) return index
    const keepsLetter = positionsBefore[index] === null && mayKeepLetter(column)
    return positionsAfter[index] ?? (keepsLetter ? index : null)
  }
}
