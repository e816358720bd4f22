/*
 * Words what the next start would print or skip around a group of rows. `importedRowsNotice` first
 * counts imported rows that have a quantity but lie outside the print range; without such rows it
 * hands over to `olderRowsNotice`, which picks rows by their index and leaves the wording to its
 * caller.
 */
import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells } from '@/core/quantity/rowCount'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'

const texts = scene.importExcel

/** What the next start would print beside the rows from `firstIndex` on, or leave out of them. */
export function importedRowsNotice(firstIndex: number): string | null {
  const { rows, printConfig, qtyColumnIndex } = useSheetStore()
  const { multiplier, rangeStart, rangeEnd } = printConfig
  // With 5 rows and a `firstIndex` of 3, the rows at 3 and 4 are the imported ones. `toRaw` spares
  // the scan Vue's tracking of each row.
  const leftOut = toRaw(rows).filter(
    (row, index) =>
      index >= firstIndex &&
      !isInPrintRange(printConfig, index, row) &&
      countOfCells(row.cells, qtyColumnIndex, multiplier).count > 0,
  ).length
  if (leftOut > 0) return texts.leftOut(leftOut, rangeStart, rangeEnd)
  return olderRowsNotice((index) => index < firstIndex, texts.olderRows)
}

/** Null where the next start prints nothing of them. */
export function olderRowsNotice(
  isOlder: (rowIndex: number) => boolean,
  tell: (rowCount: number, pieces: number) => string,
): string | null {
  const { rows, isPrinted, qtyColumnIndex, printConfig } = useSheetStore()
  // Both tests need the index in the whole sheet, so they run in one filter, before positions
  // shift.
  const printed = toRaw(rows).filter((_, index) => isOlder(index) && isPrinted(index))
  if (printed.length === 0) return null
  const { multiplier } = printConfig
  const jobRows = captureJobRows({ rows: printed, qtyColumnIndex, multiplier })
  return tell(printed.length, plannedPiecesOf(jobRows, usePrintStore().selectedTemplates))
}
