import { scene } from '@/config/scene'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells } from '@/core/quantity/rowCount'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { useSheetStore } from '../sheet/sheetStore'
import { labelsOutNow } from './labelsOutAlready'
import { printOnly } from './printOnly'
import { usePrintStore } from './printStore'

const texts = scene.importExcel

export interface ImportNotice {
  readonly text: string
  readonly action: string
  readonly run: () => void
}

/** What the next start would print beside the imported rows or once more, or leave out of them. */
export function importedRowsNotice(): ImportNotice | null {
  const { rows, printConfig, qtyColumnIndex } = useSheetStore()
  const { multiplier, rangeStart, rangeEnd } = printConfig
  const all = { rows, qtyColumnIndex, multiplier }
  const isMeant = (row: StoredRow, index: number) => isInPrintRange(printConfig, index, row)
  const inRange = { ...all, rows: rows.filter(isMeant) }
  const leftOut = printedRows(all).imported.length - printedRows(inRange).imported.length
  const text = leftOut > 0 ? texts.leftOut(leftOut, rangeStart, rangeEnd) : olderRowsText(inRange)
  return text === null
    ? importedOrderOut()
    : { text, action: texts.importedOnly, run: printImportedOnly }
}

function importedOrderOut(): ImportNotice | null {
  const concern = labelsOutNow()
  const action = concern?.actions?.[0]
  if (!concern || !action) return null
  // The report can be opened again: by then something else may be left.
  return { text: concern.text, action: action.text, run: () => labelsOutNow()?.actions?.[0]?.run() }
}

/** Leaves only what the last import has brought ticked, and has only ticked rows printed. */
function printImportedOnly(): void {
  const { rows, printConfig } = useSheetStore()
  const isImported = importedRows()
  const byTicks = printConfig.rangeMode === 'checked'
  printOnly((id, index) => isImported(id) && (rows[index]?.checked === true || !byTicks))
}

type CountedRows = Pick<LabelSource, 'rows' | 'qtyColumnIndex' | 'multiplier'>

function printedRows({ rows, qtyColumnIndex, multiplier }: CountedRows) {
  const isImported = importedRows()
  const printed = rows.filter(
    ({ cells }) => countOfCells(cells, qtyColumnIndex, multiplier).count > 0,
  )
  return {
    imported: printed.filter(({ id }) => isImported(id)),
    older: printed.filter(({ id }) => !isImported(id)),
  }
}

function importedRows(): (rowId: string) => boolean {
  const rowIds = new Set(useSheetStore().lastImportResult?.rowIds)
  return (rowId) => rowIds.has(rowId)
}

function olderRowsText(source: CountedRows): string | null {
  const { imported, older } = printedRows(source)
  if (imported.length === 0 || older.length === 0) return null
  const jobRows = captureJobRows({ ...source, rows: older })
  const pieces = plannedPiecesOf(jobRows, usePrintStore().selectedTemplates)
  return texts.olderRows(older.length, pieces)
}
