/*
 * Compares the rows of an import with what the next start would print and words the difference as
 * one sentence. Imported rows that ask for labels but lie outside the print range come first; only
 * when there are none does it look for earlier rows that would print along with them. Null means
 * that neither is the case.
 */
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
  // Both sets match rows by object identity, so they and `printed` have to be built from the same
  // `rows`.
  const imported = new Set(rows.slice(firstIndex))
  const printed = rows.filter(
    ({ cells }) => countOfCells(cells, qtyColumnIndex, multiplier).count > 0,
  )
  const inRange = new Set(rows.filter((row, index) => isInPrintRange(printConfig, index, row)))
  const leftOut = printed.filter((row) => imported.has(row) && !inRange.has(row)).length
  if (leftOut > 0) return texts.leftOut(leftOut, rangeStart, rangeEnd)

  const older = printed.filter((row) => !imported.has(row) && inRange.has(row))
  if (older.length === 0) return null
  const jobRows = captureJobRows({ rows: older, qtyColumnIndex, multiplier })
  return texts.olderRows(older.length, plannedPiecesOf(jobRows, usePrintStore().selectedTemplates))
}
