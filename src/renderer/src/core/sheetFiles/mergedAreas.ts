import type { CellObject, Range } from '@e965/xlsx'
import { appConfig } from '@/config/appConfig'
import { tableTooLargeError } from '@/utils/errorMessages'
import { findQtyColumnKey } from '../quantity/columnRules'

/** Both rows and cells have gaps. */
export type CellRows = readonly ((CellObject | undefined)[] | undefined)[]

/**
 * What is merged down over several rows is read in each of them, but a quantity is there only once. A
 * row with nothing of its own is no row of the table: its text only stands in the middle of a high one.
 */
export function fillMergedAreas(rows: CellRows, areas: readonly Range[]): void {
  const header = rows.find((row) => row?.some(Boolean)) ?? []
  const columns = Array.from(header, (cell, index) => ({
    key: String(index),
    name: String(cell?.v ?? ''),
  }))
  const quantityColumn = findQtyColumnKey(columns)
  let reachedRows = 0
  for (const { s: start, e: end } of areas) {
    const shown = rows[start.r]?.[start.c]
    if (!shown || String(start.c) === quantityColumn) continue
    const covered = rows.slice(start.r + 1, end.r + 1)
    reachedRows += covered.length
    // Areas that overlap, as no spreadsheet program has them, could reach every row a million times.
    if (reachedRows > appConfig.maxPaddedCells) throw tableTooLargeError()
    for (const row of covered) if (row?.some(Boolean)) row[start.c] = shown
  }
}
