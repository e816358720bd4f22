import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import { printedRowIds } from '@/core/productData/linkedColumns'
import { changedColumns, type PastedBlock, type PasteSheet } from '@/core/sheet/data/readPaste'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { olderRowsNotice } from '@/stores/print/olderRows'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useActivityStore } from '@/stores/ui/activityStore'

const texts = scene.clipboard

/**
 * What becomes of the rows that a paste finds. Called before it; the answer tells after it, and null
 * where there is nothing to say.
 */
export function olderRowsOf(block: PastedBlock, before: PasteSheet): () => string | null {
  const sheet = useSheetStore()
  // A job may still clear the older rows, and a long undo keeps the new ones out.
  if (useActivityStore().diskPrinting() || sheet.historyBusy) return () => null
  const isOrderLost = block.kind === 'overwrite' && hasUnprintedRows()
  const below = new Set(rowsBelow(block, before))
  return () => {
    const isReplaced = isOrderLost && toRaw(sheet.rows) !== before.rows
    if (!isReplaced) return olderRowsNotice((rowIndex) => below.has(rowIndex), texts.rowsBelow)
    return texts.rowsReplaced(before.rows.filter(({ cells }) => !isBlankRow(cells)).length)
  }
}

/**
 * Rows that would print and never have. Those that the file holds are not lost with the sheet, and
 * without records nobody knows.
 */
function hasUnprintedRows(): boolean {
  const { isPrinted, rows } = useSheetStore()
  const { isDirty, printLogs } = useProjectStore()
  if (!isDirty || !useSettingsStore().keepPrintLogs) return false
  const printed = printedRowIds(printLogs)
  return toRaw(rows).some(
    ({ id, cells }, rowIndex) => isPrinted(rowIndex) && !printed.has(id) && !isBlankRow(cells),
  )
}

/**
 * Those of the former order, where another one stands over its first rows. A single row is none, nor
 * is a correction: that does not reach the codes, or leaves the products and most columns as they
 * were. Under a filter nobody sees which rows are below.
 */
function rowsBelow(
  block: PastedBlock,
  { columns, rows, printConfig, shownRows }: PasteSheet,
): readonly number[] {
  if (block.kind !== 'cells' || !block.areOtherProducts || block.start.row !== 1) return []
  const { lines } = block
  if (lines.length < 2 || shownRows.length < rows.length) return []
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const areCodesKept = codeColumn >= (lines[0]?.length ?? 0) && rows[0]?.cells[codeColumn]
  const column = lines.some((cells) => cells[codeColumn]) ? codeColumn : 0
  const changed = changedColumns(lines, shownRows, rows)
  const isCorrection = areCodesKept || (!changed.includes(column) && changed.length < 3)
  return isCorrection ? [] : shownRows.slice(lines.length)
}
