import type { CellPosition, CellRange } from '@/core/sheet/cellRange'
import { toTSV } from '@/core/sheetFiles/clipboardText'
import { scene } from '@/config/scene'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import type { ClipboardHost, GridClipboard } from '../grid/gridClipboard'
import { CLIPBOARD_MIME } from './clipboardFormat'
import { usePaste } from './usePaste'

/** Blocks of cells travel as plain text, to and from the sheet and other programs. */
export function useClipboard(host: ClipboardHost): GridClipboard {
  const printerPolicy = usePrinterPolicyStore()

  function copy(event: ClipboardEvent): void {
    writeSelection(event)
  }

  function cut(event: ClipboardEvent): void {
    const range = writeSelection(event)
    if (range) host.applyClear(cellsOf(range).flat())
  }

  /** Answers the range that is on the clipboard now. */
  function writeSelection(event: ClipboardEvent): CellRange | null {
    const refusal = printerPolicy.exportBlockedMessage()
    if (refusal !== null) {
      event.preventDefault()
      host.notify(refusal)
      return null
    }
    const ranges = host.selection.ranges.value
    const range = ranges.at(-1)
    if (!event.clipboardData || !range) return null
    if (ranges.length > 1) host.notify(scene.clipboard.lastRangeOnly)
    const texts = cellsOf(range).map((cells) =>
      cells.map(({ row, col }) => host.readCell(row, col)),
    )
    event.clipboardData.setData(CLIPBOARD_MIME, toTSV(texts))
    event.preventDefault()
    return range
  }

  return { copy, cut, ...usePaste(host) }
}

function cellsOf({ startRow, endRow, startCol, endCol }: CellRange): CellPosition[][] {
  const rowCount = endRow - startRow + 1
  const columnCount = endCol - startCol + 1
  return Array.from({ length: rowCount }, (_, down) =>
    Array.from({ length: columnCount }, (__, right) => ({
      row: startRow + down,
      col: startCol + right,
    })),
  )
}
