import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import type { PastedBlock, PasteSheet } from '@/core/sheet/data/readPaste'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { olderRowsNotice } from '@/stores/print/olderRows'
import { useSheetStore } from '@/stores/sheet/sheetStore'

const texts = scene.clipboard

/**
 * What becomes of the rows that a paste finds. Called before it; the answer tells after it, and null
 * where there is nothing to say.
 */
export function olderRowsOf(block: PastedBlock, before: PasteSheet): () => string | null {
  const sheet = useSheetStore()
  const isOpenOrder = block.kind === 'overwrite' && !before.isAllOut()
  const below = new Set(rowsBelow(block, before))
  return () => {
    const isReplaced = isOpenOrder && toRaw(sheet.rows) !== before.rows
    const replaced = isReplaced ? before.rows.filter(({ cells }) => !isBlankRow(cells)).length : 0
    if (replaced > 0) return texts.rowsReplaced(replaced)
    return olderRowsNotice((rowIndex) => below.has(rowIndex), texts.rowsBelow)
  }
}

/** Those of the former order, where another one stands over its first rows. */
function rowsBelow(
  block: PastedBlock,
  { columns, rows, printConfig, shownRows }: PasteSheet,
): readonly number[] {
  if (block.kind !== 'cells' || !block.areOtherProducts || block.start.row !== 1) return []
  const { lines } = block
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const column = lines.some((cells) => cells[codeColumn]) ? codeColumn : 0
  const isCorrected = (cells: readonly string[], line: number) =>
    rows[shownRows[line] ?? -1]?.cells[column] === cells[column]
  return lines.every(isCorrected) ? [] : shownRows.slice(lines.length)
}
