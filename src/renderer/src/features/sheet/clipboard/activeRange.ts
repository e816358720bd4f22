import type { CellRange } from '@/core/sheet/cellRange'
import type { ClipboardHost } from '../grid/gridClipboard'

/** The last range, as far as its rows are still shown: a filter may have come after the selection. */
export function activeRange({ selection, rowCount }: ClipboardHost): CellRange | null {
  const range = selection.ranges.value.at(-1)
  if (!range || range.startRow >= rowCount()) return null
  return { ...range, endRow: Math.min(range.endRow, rowCount() - 1) }
}
