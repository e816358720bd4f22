import { readonly, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { toLength } from '@/core/sheet/data/storedRow'
import { fromTSV } from '@/core/sheetFiles/clipboardText'
import { shownText } from '@/core/sheetFiles/parsedImport'
import { nextTurn } from '@/core/slices'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ClipboardHost, GridClipboard, PasteProgress } from '../grid/gridClipboard'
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
    // Between two batches another project may be opened: the texts are not meant for that one.
    const { sheetGeneration } = sheet
    const lines = await linesOf(place)
    if (!lines || sheet.sheetGeneration !== sheetGeneration) return
    const hadQtyColumn = sheet.qtyColumnIndex !== null
    host.applyPaste({ ...place, lines })
    if (hadQtyColumn && sheet.qtyColumnIndex === null) {
      host.notify(scene.importExcel.reportQtyColumnLost)
    }
  }

  /** All of the same length. Null when the paste was cancelled. */
  async function linesOf({ lines, columnCount }: PastePlace): Promise<string[][] | null> {
    const total = lines.length
    const isLarge = total >= appConfig.pasteProgressRowThreshold
    if (isLarge) progress.value = { completed: 0, total }
    const filled: string[][] = []
    for (const line of lines) {
      const completed = filled.push(toLength(line, columnCount))
      if (!isLarge || completed % appConfig.pasteBatchRows !== 0) continue
      progress.value = { completed, total }
      await nextTurn()
      if (isCancelled) return null
    }
    return filled
  }

  function cancelPaste(): void {
    isCancelled = true
  }

  return { paste, progress: readonly(progress), cancelPaste }
}
