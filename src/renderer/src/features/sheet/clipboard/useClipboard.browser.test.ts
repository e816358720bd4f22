import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { scene } from '@/config/scene'
import type { CellRange } from '@/core/sheet/cellRange'
import type { PastedBlock } from '@/core/sheet/data/readPaste'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { useStatusStore } from '@/stores/ui/statusStore'
import { limitRows } from '@/testing/limitRows'
import { tableTooLarge } from '@/utils/errorMessages'
import { importFlowTexts } from '../importing/importTexts'
import { useSelection } from '../selection/useSelection'
import { useClipboard } from './useClipboard'

beforeEach(() => setActivePinia(createPinia()))

/** A grid of texts whose first row holds the column names; it keeps what it is told to write. */
function gridOf(rows: readonly (readonly string[])[]) {
  const [headers = [], ...dataRows] = rows
  useSheetStore().setSheet(sheetOf(headers, dataRows))
  const columnCount = headers.length
  const selection = useSelection({ rowCount: () => 20_000, colCount: () => columnCount })
  const notices: string[] = []
  const cleared: CellRange[] = []
  const pasted: PastedBlock[] = []
  const clipboard = useClipboard({
    selection,
    rowCount: () => rows.length,
    shownRows: () => [...dataRows.keys()],
    readCell: (row, col) => rows[row]?.[col] ?? '',
    applyPaste: (paste) => pasted.push(paste),
    applyClear: (range) => cleared.push(range),
    notify: (text) => notices.push(text),
  })
  return { clipboard, selection, notices, cleared, pasted }
}

function clipboardEvent(text?: string): ClipboardEvent {
  const clipboardData = new DataTransfer()
  if (text !== undefined) clipboardData.setData('text/plain', text)
  return new ClipboardEvent('copy', { clipboardData, cancelable: true })
}

const SHEET = [
  ['款号', '颜色', '数量'],
  ['A1', '红', '3'],
  ['A2', '两\n行', '4'],
]

it('tells the main process of a copy, whatever that answers', () => {
  const noteClipboardWrite = vi.fn(() => Promise.reject(new Error('refused')))
  vi.stubGlobal('api', { cloud: { noteClipboardWrite } })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { clipboard, selection } = gridOf(SHEET)
  selection.selectCell(1, 0)
  clipboard.copy(clipboardEvent())
  expect(noteClipboardWrite.mock.calls).toEqual([[]])
})

it('copies the last of several ranges, with the column names, and clears what it cut', () => {
  const { clipboard, selection, notices, cleared } = gridOf(SHEET)
  selection.selectCell(2, 2)
  selection.addCell(0, 0)
  selection.extendTo(2, 1)
  const event = clipboardEvent()
  clipboard.cut(event)
  expect(event.clipboardData?.getData('text/plain')).toBe('款号\t颜色\r\nA1\t红\r\nA2\t"两\n行"')
  expect(event.defaultPrevented).toBe(true)
  expect(notices).toEqual([scene.clipboard.lastRangeOnly])
  expect(cleared).toEqual([{ startRow: 0, startCol: 0, endRow: 2, endCol: 1 }])
})

it('keeps what it cut when the keys are pressed twice, and nothing once another cell is cut', () => {
  const rows = [['款号'], ['A1'], ['']]
  const { clipboard, selection } = gridOf(rows)
  function cut(row: number): string | undefined {
    const event = clipboardEvent()
    clipboard.cut(event)
    rows[row] = ['']
    return event.defaultPrevented ? event.clipboardData?.getData('text/plain') : undefined
  }
  selection.selectCell(1, 0)
  expect([cut(1), cut(1)]).toEqual(['A1', undefined])
  selection.selectCell(2, 0)
  expect(cut(2)).toBe('""')
})

it('copies no rows that a filter has hidden since they were selected', () => {
  const { clipboard, selection } = gridOf(SHEET)
  selection.selectCell(1, 0)
  selection.extendTo(900, 0)
  const event = clipboardEvent()
  clipboard.copy(event)
  expect(event.clipboardData?.getData('text/plain')).toBe('A1\r\nA2')
})

it('lets nothing out, and clears nothing, where exporting is forbidden', () => {
  const { clipboard, selection, notices, cleared } = gridOf(SHEET)
  usePrinterPolicyStore().apply({ isPrinterMode: true, canEditQty: true, canExport: false })
  selection.selectCell(1, 1)
  const event = clipboardEvent()
  clipboard.cut(event)
  expect([...(event.clipboardData?.types ?? [])]).toEqual([])
  expect(event.defaultPrevented).toBe(true)
  expect(notices).toEqual([scene.sheet.printerMode.exportBlocked])
  expect(cleared).toEqual([])
})

it.each([
  {
    name: 'fills the selected range with a single value',
    text: 'x\r\n',
    from: { row: 2, col: 1 },
    to: { row: 1, col: 0 },
    written: ['1,0 x', '1,1 x', '2,0 x', '2,1 x'],
    ignored: 0,
  },
  {
    name: 'begins a block at the first selected cell and empties what short lines leave out',
    text: 'a\nb\tc',
    from: { row: 3, col: 2 },
    to: { row: 2, col: 1 },
    written: ['2,1 a', '2,2 ', '3,1 b', '3,2 c'],
    ignored: 0,
  },
  {
    name: 'breaks lines where an open cell showed their sign',
    text: 'a↵b',
    from: { row: 2, col: 1 },
    to: { row: 2, col: 1 },
    written: ['2,1 a\nb'],
    ignored: 0,
  },
  {
    name: 'cuts off columns that the sheet does not have',
    text: 'a\tb\tc',
    from: { row: 1, col: 2 },
    to: { row: 1, col: 2 },
    written: ['1,2 a'],
    ignored: 2,
  },
  {
    name: 'fills no rows that a filter has hidden since they were selected',
    text: 'x',
    from: { row: 2, col: 0 },
    to: { row: 900, col: 0 },
    written: ['2,0 x'],
    ignored: 0,
  },
  {
    name: 'goes on right below the last row when that of the current cell is hidden',
    text: 'a\nb',
    from: { row: 900, col: 0 },
    to: { row: 900, col: 0 },
    written: ['3,0 a', '4,0 b'],
    ignored: 0,
  },
])('$name', async ({ text, from, to, written, ignored }) => {
  const { clipboard, selection, notices, pasted } = gridOf(SHEET)
  selection.selectCell(from.row, from.col)
  selection.extendTo(to.row, to.col)
  clipboard.paste(clipboardEvent(text))
  await vi.waitFor(() => expect(pasted).toHaveLength(1))
  const cells = pasted.flatMap((block) => {
    const { row, col } = 'start' in block ? block.start : { row: 0, col: 0 }
    return block.lines.flatMap((line, down) =>
      line.map((value, right) => `${row + down},${col + right} ${value}`),
    )
  })
  expect(cells).toEqual(written)
  expect(notices).toEqual(ignored ? [scene.clipboard.columnsIgnored(ignored)] : [])
})

it('repeats the merged cells of a whole season', async () => {
  const { clipboard, selection, pasted } = gridOf(SHEET)
  selection.selectCell(0, 0)
  const names = Array.from({ length: 9999 }, (_, index) => `B${index}`)
  const event = clipboardEvent(`款号\t颜色\n${names.map((name) => `${name}\t红\n\t蓝`).join('\n')}`)
  const rows = names.map(
    (name) => `<tr height=20><td rowspan=2 height=40>${name}<td>红<tr height=20><td>蓝`,
  )
  const headers = '<tr height=20><td height=20>款号<td>颜色'
  event.clipboardData?.setData('text/html', `<table>${headers}${rows.join('')}</table>`)
  clipboard.paste(event)
  await vi.waitFor(() => expect(pasted).toHaveLength(1))
  expect(pasted[0]?.lines.at(-1)).toEqual(['B9998', '蓝'])
})

it('does not tell of a paste any more once that is undone', async () => {
  const { clipboard, selection, notices } = gridOf(SHEET)
  const [sheet, status] = [useSheetStore(), useStatusStore()]
  selection.selectCell(1, 2)
  clipboard.paste(clipboardEvent('5\t6'))
  await vi.waitFor(() => expect(notices).toHaveLength(1))
  status.showSheetNotice(notices[0]!)
  sheet.setCell(0, 2, '5')
  await sheet.undo()
  await vi.waitFor(() => expect(status.sheetNotice).toBe(''))
})

it.each([
  { name: 'cells', text: 'a\nb', row: 2, isWritten: true },
  { name: 'more cells', text: 'a\nb\nc', row: 2, isWritten: false },
  { name: 'a table in its place', text: '款号\t颜色\nB1\t红\nB2\t蓝', row: 1, isWritten: true },
  { name: 'a table below it', text: '款号\t颜色\nB1\t红\nB2\t蓝', row: 900, isWritten: false },
])('keeps a sheet of 2 rows within 3: $name', async ({ text, row, isWritten }) => {
  limitRows(3)
  const { clipboard, selection, notices, pasted } = gridOf(SHEET)
  selection.selectCell(row, 0)
  clipboard.paste(clipboardEvent(text))
  await vi.waitFor(() => expect([...pasted, ...notices]).toHaveLength(1))
  expect(notices).toEqual(isWritten ? [] : [tableTooLarge(importFlowTexts.pastedFileName)])
})

it.each([
  { name: 'cancelled', stop: (grid: ReturnType<typeof gridOf>) => grid.clipboard.cancelPaste() },
  {
    name: 'overtaken by another project',
    stop: () => useSheetStore().setSheet(sheetOf(['别的'], [['x']])),
  },
])('writes nothing of a large paste that is $name', async ({ stop }) => {
  const grid = gridOf(SHEET)
  const { clipboard, selection, pasted } = grid
  selection.selectCell(1, 0)
  clipboard.paste(clipboardEvent('x\n'.repeat(10_500)))
  expect(clipboard.progress.value).toEqual({ completed: 500, total: 10_500 })
  clipboard.paste(clipboardEvent('dropped'))
  stop(grid)
  await vi.waitFor(() => expect(clipboard.progress.value).toBeNull())
  expect(pasted).toEqual([])

  clipboard.paste(clipboardEvent('x\n'.repeat(10_500)))
  await vi.waitFor(() => expect(pasted).toHaveLength(1))
  expect(pasted[0]?.lines).toHaveLength(10_500)
})
