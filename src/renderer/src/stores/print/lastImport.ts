import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { JobRow, LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells } from '@/core/quantity/rowCount'
import { sameArticles } from '@/core/sheet/data/sameArticles'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.importExcel

/** What the next start would print beside the imported rows, or leave out of them. */
export function importedRowsNotice(): string | null {
  const { rows, printConfig, qtyColumnIndex } = useSheetStore()
  const { multiplier, rangeStart, rangeEnd } = printConfig
  const all = { rows, qtyColumnIndex, multiplier }
  const isMeant = (row: StoredRow, index: number) => isInPrintRange(printConfig, index, row)
  const inRange = { ...all, rows: rows.filter(isMeant) }
  const leftOut = printedRows(all).imported.length - printedRows(inRange).imported.length
  return leftOut > 0 ? texts.leftOut(leftOut, rangeStart, rangeEnd) : olderRowsText(inRange)
}

/** Leaves only what the last import has brought ticked, and has only ticked rows printed. */
export function printImportedOnly(): void {
  const sheet = useSheetStore()
  const isImported = importedRows()
  const byTicks = sheet.printConfig.rangeMode === 'checked'
  const rowIndexes = sheet.rows.flatMap(({ id, checked }, index) =>
    isImported(id) && (checked || !byTicks) ? index : [],
  )
  if (sheet.checkOnly(rowIndexes)) {
    sheet.setPrintConfig({ ...sheet.printConfig, rangeMode: 'checked' })
  }
}

/**
 * An import appends, and quantities stay after a print: the last order would print along with the
 * next. Several files may make one order, but what is out or came once more is hardly meant.
 */
export function olderRowsPrinted({ source, purpose }: PlannedStart): StartConcern | null {
  const { recorded } = usePrintLogStore()
  const templates = usePrintStore().selectedTemplates
  const isOut = ({ id: rowId }: JobRow) => templates.some(({ id }) => recorded.out(rowId, id) > 0)

  const { imported, older } = printedRows(source)
  if (purpose === 'reprint' || imported.every(isOut)) return null
  if (!older.some(isOut) && !cameAgain(older, imported)) return null
  const text = olderRowsText(source)
  const action = { text: texts.importedOnly, run: printImportedOnly }
  return text === null ? null : { id: 'older-rows', text, actions: [action] }
}

function cameAgain(older: readonly JobRow[], imported: readonly JobRow[]): boolean {
  const { columns, printConfig } = useSheetStore()
  const table = (rows: readonly JobRow[]) => ({ columns, rows, printConfig })
  const found = sameArticles(table(older), table(imported), [...columns.keys()])
  return found.some((position) => position !== null)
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
