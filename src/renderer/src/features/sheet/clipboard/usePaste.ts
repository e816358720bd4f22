import { readonly, shallowRef, toRaw, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { rangeOf, type CellRange } from '@/core/sheet/cellRange'
import { readPaste, type PastedBlock, type PasteSheet } from '@/core/sheet/data/readPaste'
import { fromTSV } from '@/core/sheetFiles/clipboardText'
import { fillMergedCells } from '@/core/sheetFiles/mergedCells'
import { shownText } from '@/core/sheetFiles/parsedImport'
import { nextTurn } from '@/core/slices'
import { isAllOut } from '@/stores/printLog/isAllOut'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { tableTooLarge } from '@/utils/errorMessages'
import type { ClipboardHost, GridClipboard, PasteProgress } from '../grid/gridClipboard'
import { NEW_TEXT } from '../grid/oneLineText'
import { importFlowTexts } from '../importing/importTexts'
import { activeRange } from './activeRange'
import { CLIPBOARD_MIME } from './clipboardFormat'
import { olderRowsOf } from './olderRowsOf'

/** The browser takes seconds to hand over the markup of more. */
const MOST_LINES_WITH_MARKUP = 100_000

type Paste = Pick<GridClipboard, 'paste' | 'progress' | 'cancelPaste'>

/** One paste at a time; a large one is prepared in batches, between which the page can react. */
export function usePaste(host: ClipboardHost, isPartOfSheet: (text: string) => boolean): Paste {
  const sheet = useSheetStore()
  const status = useStatusStore()
  const progress = shallowRef<PasteProgress | null>(null)
  let isRunning = false
  let isCancelled = false
  let notice = ''

  // Whoever has undone the paste must not read that he can.
  watch(
    () => sheet.replayCount,
    () => status.sheetNotice === notice && status.showSheetNotice(''),
  )

  async function paste(event: ClipboardEvent): Promise<void> {
    const text = event.clipboardData?.getData(CLIPBOARD_MIME) ?? ''
    event.preventDefault()
    const range = pasteRange()
    if (isRunning || text === '' || !range) return
    const copied = fromTSV(text)
    const markup = mayHoldMerged(copied) ? markupBeside(event) : null
    isRunning = true
    isCancelled = false
    // Between two batches another project may be opened: the texts are not meant for that one.
    const { sheetGeneration } = sheet
    try {
      const lines = await shownLines(copied)
      if (!lines || sheet.sheetGeneration !== sheetGeneration) return
      write(lines, range, markup, isPartOfSheet(text))
    } finally {
      isRunning = false
      progress.value = null
    }
  }

  function pasteRange(): CellRange | null {
    const cell = host.selection.currentCell.value
    if (!cell) return null
    // Rows hidden since would leave a gap of blank ones.
    const below = { row: host.rowCount(), col: cell.col }
    return activeRange(host) ?? rangeOf(below, below)
  }

  /** Null when the paste was cancelled. */
  async function shownLines(copied: readonly string[][]): Promise<string[][] | null> {
    const total = copied.length
    const isLarge = total >= appConfig.pasteProgressRowThreshold
    if (isLarge) progress.value = { completed: 0, total }
    const lines: string[][] = []
    for (const line of copied) {
      // Copied out of an open cell, a text has signs for its line breaks: they would be printed.
      const completed = lines.push(line.map((cell) => NEW_TEXT.restore(shownText(cell))))
      if (!isLarge || completed % appConfig.pasteBatchRows !== 0) continue
      progress.value = { completed, total }
      await nextTurn()
      if (isCancelled) return null
    }
    return lines
  }

  function write(
    lines: readonly string[][],
    range: CellRange,
    markup: Markup | null,
    isOwnPart: boolean,
  ): void {
    const { columns, printConfig, qtyColumnIndex } = sheet
    const rows = toRaw(sheet.rows)
    const shownRows = host.shownRows()
    const found = { columns, rows, printConfig, shownRows, isAllOut, isOwnPart }
    let isUnsure = false
    const block = readPaste(lines, range, found, (mayRepeat) => {
      if (!markup) return lines
      const filled = fillMergedCells(lines, markup, mayRepeat)
      isUnsure = filled.isUnsure
      return filled.lines
    })
    if (rowCountAfter(block, found) > appConfig.maxFileRows) {
      return host.notify(tableTooLarge(importFlowTexts.pastedFileName))
    }
    const tellOlderRows = olderRowsOf(block, found)
    if (block.lines[0]?.length) host.applyPaste(block)
    const { mergedLeftBlank, columnsIgnored } = scene.clipboard
    notice = [
      qtyColumnIndex !== null &&
        sheet.qtyColumnIndex === null &&
        scene.importExcel.reportQtyColumnLost,
      isUnsure && mergedLeftBlank,
      block.ignoredColumns > 0 && columnsIgnored(block.ignoredColumns),
      tellOlderRows(),
    ]
      .filter(Boolean)
      .join('。')
    if (notice) host.notify(notice)
  }

  function cancelPaste(): void {
    isCancelled = true
  }

  return { paste, progress: readonly(progress), cancelPaste }
}

/** What reaches past the rows in view comes below all others. */
function rowCountAfter(block: PastedBlock, { rows, shownRows }: PasteSheet): number {
  const pastedCount = block.lines.length - 1
  if ('start' in block) {
    return rows.length + Math.max(0, block.start.row + pastedCount - shownRows.length)
  }
  return block.kind === 'append' ? rows.length + pastedCount : pastedCount
}

/** Merged cells leave blank ones in the text; only the markup beside it tells of them. */
function mayHoldMerged(copied: readonly string[][]): boolean {
  return copied.length <= MOST_LINES_WITH_MARKUP && copied.some((line) => line.includes(''))
}

type Markup = ReturnType<typeof markupBeside>

function markupBeside({ clipboardData }: ClipboardEvent) {
  const read = (type: string) => clipboardData?.getData(type) ?? ''
  return { html: read('text/html'), rtf: read('text/rtf') }
}
