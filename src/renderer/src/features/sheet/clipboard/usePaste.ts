import { readonly, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { positionsFrom } from '@/core/sheet/data/positions'
import { fromTSV } from '@/core/sheetFiles/clipboardText'
import { shownText } from '@/core/sheetFiles/parsedImport'
import { nextTurn } from '@/core/slices'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ClipboardHost, GridClipboard, PastedCell, PasteProgress } from '../grid/gridClipboard'
import { CLIPBOARD_MIME } from './clipboardFormat'
import { placePaste, type PastePlace } from './placePaste'

type Paste = Pick<GridClipboard, 'paste' | 'progress' | 'cancelPaste'>

/** One paste at a time; a large one is prepared in batches, between which the page can react. */
export function usePaste(host: ClipboardHost): Paste {
  const sheet = useSheetStore()
  const progress = shallowRef<PasteProgress | null>(null)
  let isRunning = false
  let isCancelled = false

  async function paste(event: ClipboardEvent): Promise<void> {
    const text = event.clipboardData?.getData(CLIPBOARD_MIME) ?? ''
    event.preventDefault()
    if (isRunning || text === '') return
    isRunning = true
    isCancelled = false
    try {
      await write(fromTSV(text).map((line) => line.map(shownText)))
    } finally {
      isRunning = false
      progress.value = null
    }
  }

  async function write(matrix: string[][]): Promise<void> {
    const place = placePaste(matrix, host)
    if (!place) return
    if (place.ignoredColumns > 0) host.notify(scene.clipboard.columnsIgnored(place.ignoredColumns))
    if (place.columnCount === 0) return
    // Between two batches another project may be opened: the cells are not meant for that one.
    const { sheetGeneration } = sheet
    const cells = place.importMode ? [] : await cellsOf(place)
    if (!cells || sheet.sheetGeneration !== sheetGeneration) return
    const hadQtyColumn = sheet.qtyColumnIndex !== null
    const appendRowCount = Math.max(0, place.start.row + place.rowCount - host.rowCount())
    if (place.importMode) host.applyTable(place.importMode, linesOf(place))
    else host.applyPaste(cells, appendRowCount, place.hasHeaders)
    if (hadQtyColumn && sheet.qtyColumnIndex === null) {
      host.notify(scene.importExcel.reportQtyColumnLost)
    }
  }

  /** Null when the paste was cancelled. */
  async function cellsOf({ start, rowCount, columnCount, textAt }: PastePlace) {
    const isLarge = rowCount >= appConfig.pasteProgressRowThreshold
    if (isLarge) progress.value = { completed: 0, total: rowCount }
    const cells: PastedCell[] = []
    for (let down = 0; down < rowCount; down++) {
      for (let right = 0; right < columnCount; right++) {
        const value = textAt(down, right)
        cells.push({ row: start.row + down, col: start.col + right, value })
      }
      const completed = down + 1
      if (!isLarge || completed % appConfig.pasteBatchRows !== 0) continue
      progress.value = { completed, total: rowCount }
      await nextTurn()
      if (isCancelled) return null
    }
    return cells
  }

  function cancelPaste(): void {
    isCancelled = true
  }

  return { paste, progress: readonly(progress), cancelPaste }
}

function linesOf({ rowCount, columnCount, textAt }: PastePlace): string[][] {
  const columns = positionsFrom(0, columnCount)
  return positionsFrom(0, rowCount).map((down) => columns.map((right) => textAt(down, right)))
}
