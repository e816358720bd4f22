import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { isInPrintRange } from '@/core/quantity/printRange'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.importExcel

/** What the next start would print beside the imported rows, or leave out of them. */
export function importedRowsNotice(): string | null {
  const { rows, printConfig, qtyColumnIndex } = useSheetStore()
  const due = (rowsMeant: typeof rows) =>
    printedRows({ rows: rowsMeant, qtyColumnIndex, multiplier: printConfig.multiplier })
  const inRange = due(rows.filter((row, index) => isInPrintRange(printConfig, index, row)))
  const leftOut = due(rows).imported.length - inRange.imported.length
  const { rangeStart, rangeEnd } = printConfig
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
  const sheet = useSheetStore()
  const { balance } = usePrintLogStore()
  const templates = usePrintStore().selectedTemplates
  const isOut = (rowId: string) => templates.some(({ id }) => balance.out(rowId, id) > 0)
  const repeated = new Set([...sheet.duplicateRowIndexes].map((index) => sheet.rows[index]?.id))

  const rows = printedRows(source)
  const text = purpose === 'print' ? olderRowsText(rows) : null
  const isMeant = rows.imported.every(({ rowId }) => isOut(rowId))
  if (text === null || isMeant) return null
  if (!rows.older.some(({ rowId }) => isOut(rowId) || repeated.has(rowId))) return null
  return { id: 'older-rows', text, actions: [{ text: texts.importedOnly, run: printImportedOnly }] }
}

function printedRows(source: Pick<LabelSource, 'rows' | 'qtyColumnIndex' | 'multiplier'>) {
  const isImported = importedRows()
  const printed = captureJobRows(source).filter(({ plannedPieces }) => plannedPieces > 0)
  return {
    imported: printed.filter(({ rowId }) => isImported(rowId)),
    older: printed.filter(({ rowId }) => !isImported(rowId)),
  }
}

function importedRows(): (rowId: string) => boolean {
  const rowIds = new Set(useSheetStore().lastImportResult?.rowIds)
  return (rowId) => rowIds.has(rowId)
}

function olderRowsText({ imported, older }: ReturnType<typeof printedRows>): string | null {
  if (imported.length === 0 || older.length === 0) return null
  return texts.olderRows(older.length, plannedPiecesOf(older, usePrintStore().selectedTemplates))
}
