import type { CellObject, Range } from '@e965/xlsx'
import { appConfig } from '@/config/appConfig'
import { tableTooLargeError } from '@/utils/errorMessages'
import { findQtyColumnKey } from '../quantity/columnRules'

/** Both rows and cells have gaps. */
export type CellRows = readonly ((CellObject | undefined)[] | undefined)[]

/**
 * What is merged down over several rows is read in each of them; only a quantity counts once, and a
 * high header is no product. A row without a cell of its own is no other row of the table, but a
 * part of a high one.
 */
export function fillMergedAreas(
  rows: CellRows,
  areas: readonly Range[],
  firstRowIsHeader: boolean,
): void {
  const header = (firstRowIsHeader && rows.find((row) => row?.some(Boolean))) || []
  const names = Array.from(header, (cell, key) => ({ key: `${key}`, name: `${cell?.v ?? ''}` }))
  const quantityKey = findQtyColumnKey(names)
  let coveredCells = 0
  for (const { s: start, e: end } of areas) {
    const cell = rows[start.r]?.[start.c]
    if (!cell || rows[start.r] === header || `${start.c}` === quantityKey) continue
    const covered = rows.slice(start.r + 1, end.r + 1)
    coveredCells += covered.length
    // A file can claim areas that overlap, each over all rows.
    if (coveredCells > appConfig.maxPaddedCells) throw tableTooLargeError()
    for (const row of covered) if (row?.some(Boolean)) row[start.c] = cell
  }
}
