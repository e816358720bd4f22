/*
 * Works out what cell patches change in a sheet and writes either side of that change. changedRows
 * gathers the patches into one record for each row, writeRows puts the before or after side in
 * place, and revertRows goes back, in slices when many cells are involved. Records find their rows
 * by index alone, so the rows must stand where they stood when the change was recorded.
 */
import { appConfig } from '@/config/appConfig'
import type { Progress } from '@/core/history/commandStack'
import { requireCellText, type StoredRow } from '@/core/sheet/data/storedRow'
import { runInSlices } from '@/core/slices'
import type { CellPatch } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

/** A row on both sides of a change: one record for each cell fills the memory. */
interface RowChange {
  readonly rowIndex: number
  /**
   * Laid over the row as it is at the time of writing, so a field that is absent here, such as the
   * tick in a change of texts, keeps its present value.
   */
  readonly before: Partial<StoredRow>
  readonly after: Partial<StoredRow>
  /**
   * Zero for a row that was only ticked; revertRows measures its batches by this number.
   */
  readonly changedCells: number
}

/** What the patches really change: within the sheet, each cell with its last value. */
export function changedRows(
  { currentRows }: SheetDocument,
  patches: Iterable<CellPatch>,
  tickedRows: ReadonlySet<number> = new Set(),
): RowChange[] {
  const rows = currentRows()
  const cellsByRow = new Map<number, string[]>()
  for (const { rowIndex, colIndex, value } of patches) {
    requireCellText(value)
    const before = rows[rowIndex]?.cells
    // Indexes outside the sheet, as well as 0.5 or -1, find no cell and are skipped. An empty text
    // is still a cell.
    if (before?.[colIndex] === undefined) continue
    let cells = cellsByRow.get(rowIndex)
    // Copied once for each row; later patches write to the same copy, so the last value wins and
    // the sheet's own row stays untouched.
    if (!cells) cellsByRow.set(rowIndex, (cells = [...before]))
    cells[colIndex] = value
  }
  return [...cellsByRow].flatMap(([rowIndex, cells]): RowChange[] => {
    const before = rows[rowIndex]
    if (!before) return []
    const changedCells = countDifferent(before.cells, cells)
    // A new tick counts even if no text differs. The whole row is kept as before, so going back
    // also takes the tick away.
    if (!before.checked && tickedRows.has(rowIndex)) {
      return [{ rowIndex, before, after: { cells, checked: true }, changedCells }]
    }
    const texts = { before: { cells: before.cells }, after: { cells } }
    return changedCells > 0 ? [{ rowIndex, ...texts, changedCells }] : []
  })
}

/** A loop: sheets have millions of cells, and a call for each takes most of the time. */
function countDifferent(before: readonly string[], after: readonly string[]): number {
  let count = 0
  for (let index = 0; index < after.length; index++) {
    if (after[index] !== before[index]) count++
  }
  return count
}

export function writeRows(
  { currentRows, placeRows }: SheetDocument,
  changes: readonly RowChange[],
  side: 'before' | 'after',
): void {
  const placed = changes.flatMap((change) => {
    const { rowIndex } = change
    const row = currentRows()[rowIndex]
    return row ? { rowIndex, row: { ...row, ...change[side] } } : []
  })
  placeRows(placed)
}

/** Many cells go back in slices, between which the page gets its turn. */
export function revertRows(
  document: SheetDocument,
  changes: readonly RowChange[],
  onProgress?: Progress,
): void | Promise<void> {
  const total = changes.reduce((sum, { changedCells }) => sum + changedCells, 0)
  if (total > appConfig.undoBatchSize)
    return runInSlices(revertInBatches(document, changes, (done) => onProgress?.(done, total)))
  writeRows(document, changes, 'before')
  onProgress?.(total, total)
}

function* revertInBatches(
  document: SheetDocument,
  changes: readonly RowChange[],
  report: (doneCells: number) => void,
): Generator<void> {
  let done = 0
  let batch: RowChange[] = []
  let batchEnd = appConfig.undoBatchSize
  for (const change of changes) {
    batch.push(change)
    done += change.changedCells
    // A row is not split, and the last change closes a batch that is not full: 2,100 one-cell rows
    // with a batch size of 1,000 are written at 1,000, 2,000 and 2,100.
    if (done < batchEnd && change !== changes.at(-1)) continue
    writeRows(document, batch, 'before')
    report(done)
    yield
    batch = []
    // Counted from what is done, so a wide row that overshoots the limit does not shorten the next
    // batch.
    batchEnd = done + appConfig.undoBatchSize
  }
}
