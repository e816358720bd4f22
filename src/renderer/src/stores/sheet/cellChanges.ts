import { appConfig } from '@/config/appConfig'
import type { Progress } from '@/core/history/commandStack'
import { requireCellText } from '@/core/sheet/data/storedRow'
import type { CellPatch } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

export interface CellChange {
  readonly rowIndex: number
  readonly colIndex: number
  readonly before: string
  readonly after: string
}

/** What the patches really change: within the sheet, each cell once with its last value. */
export function changedCells(
  { currentRows, columns }: SheetDocument,
  patches: readonly CellPatch[],
): CellChange[] {
  patches.forEach(({ value }) => requireCellText(value))
  const rows = currentRows()
  const columnCount = columns.value.length
  const changes = new Map<number, CellChange>()
  for (const { rowIndex, colIndex, value } of patches) {
    const before = rows[rowIndex]?.cells[colIndex]
    if (before === undefined) continue
    changes.set(rowIndex * columnCount + colIndex, { rowIndex, colIndex, before, after: value })
  }
  return [...changes.values()].filter(({ before, after }) => before !== after)
}

export function writeCells(
  { currentRows, replaceRow }: SheetDocument,
  changes: readonly CellChange[],
  side: 'before' | 'after',
): void {
  const cellsByRow = new Map<number, string[]>()
  for (const change of changes) {
    const cells = cellsByRow.get(change.rowIndex) ?? [
      ...(currentRows()[change.rowIndex]?.cells ?? []),
    ]
    cells[change.colIndex] = change[side]
    cellsByRow.set(change.rowIndex, cells)
  }
  for (const [rowIndex, cells] of cellsByRow) {
    const row = currentRows()[rowIndex]
    if (row) replaceRow(rowIndex, { ...row, cells })
  }
}

/** Many cells go back in batches, between which the page gets its turn. */
export function revertCells(
  document: SheetDocument,
  changes: readonly CellChange[],
  onProgress?: Progress,
): void | Promise<void> {
  if (changes.length > appConfig.undoBatchSize)
    return revertInBatches(document, changes, onProgress)
  writeCells(document, changes, 'before')
  onProgress?.(changes.length, changes.length)
}

async function revertInBatches(
  document: SheetDocument,
  changes: readonly CellChange[],
  onProgress?: Progress,
): Promise<void> {
  for (let start = 0; start < changes.length; start += appConfig.undoBatchSize) {
    if (start > 0) await new Promise((resolve) => setTimeout(resolve, 0))
    const end = Math.min(start + appConfig.undoBatchSize, changes.length)
    writeCells(document, changes.slice(start, end), 'before')
    onProgress?.(end, changes.length)
  }
}
