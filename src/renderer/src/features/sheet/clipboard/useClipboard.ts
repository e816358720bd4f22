import type { CellRange } from '@/core/sheet/cellRange'
import { toTSV } from '@/core/sheetFiles/clipboardText'
import { scene } from '@/config/scene'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ClipboardHost, GridClipboard } from '../grid/gridClipboard'
import { activeRange } from './activeRange'
import { CLIPBOARD_MIME } from './clipboardFormat'
import { usePaste } from './usePaste'

/** Blocks of cells travel as plain text, to and from the sheet and other programs. */
export function useClipboard(host: ClipboardHost): GridClipboard {
  const printerPolicy = usePrinterPolicyStore()
  const sheet = useSheetStore()
  let lastCut: readonly CellRange[] | null = null
  /** A part of the sheet with its headers, and the rows that it lay over. */
  let ownPart = { text: '', rowCount: 0, rowIds: '' }

  function copy(event: ClipboardEvent): void {
    writeSelection(event)
  }

  function cut(event: ClipboardEvent): void {
    const selected = host.selection.ranges.value
    // The keys pressed twice or held would put the emptied cells in the place of what was cut.
    if (selected === lastCut && isEmpty(activeRange(host))) return
    lastCut = selected
    const range = writeSelection(event)
    if (range) host.applyClear(range)
  }

  /** Answers the range that is on the clipboard now. */
  function writeSelection(event: ClipboardEvent): CellRange | null {
    const refusal = printerPolicy.exportBlockedMessage()
    if (refusal !== null) {
      event.preventDefault()
      host.notify(refusal)
      return null
    }
    const range = activeRange(host)
    if (!event.clipboardData || !range) return null
    if (host.selection.ranges.value.length > 1) host.notify(scene.clipboard.lastRangeOnly)
    const text = toTSV(textsOf(range))
    event.clipboardData.setData(CLIPBOARD_MIME, text)
    const rowCount = range.endRow
    const isWhole =
      rowCount + 1 === host.rowCount() && range.endCol - range.startCol + 1 === sheet.columns.length
    const isPart = range.startRow === 0 && !isWhole
    ownPart = { text: isPart ? text : '', rowCount, rowIds: idsOfFirst(rowCount) }
    event.preventDefault()
    void noteClipboardWrite()
    return range
  }

  const isEmpty = (range: CellRange | null) => !range || textsOf(range).flat().join('') === ''

  function textsOf({ startRow, endRow, startCol, endCol }: CellRange): string[][] {
    return Array.from({ length: endRow - startRow + 1 }, (_, down) =>
      Array.from({ length: endCol - startCol + 1 }, (__, right) =>
        host.readCell(startRow + down, startCol + right),
      ),
    )
  }

  const idsOfFirst = (count: number) => {
    const rowIndexes = host.shownRows().slice(0, count)
    return rowIndexes.map((rowIndex) => sheet.rows[rowIndex]?.id).join()
  }

  /** Over other rows its texts would mix with theirs. */
  const isPartOfSheet = (text: string) =>
    text === ownPart.text && idsOfFirst(ownPart.rowCount) === ownPart.rowIds

  return { copy, cut, ...usePaste(host, isPartOfSheet) }
}

/** What an account copied is taken off the clipboard when another identity takes over. */
async function noteClipboardWrite(): Promise<void> {
  try {
    await api.cloud.noteClipboardWrite()
  } catch {
    // The copy itself has worked.
  }
}
