import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { scene } from '@/config/scene'
import type { CellRange } from '@/core/sheet/cellRange'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import type { PlacedPaste } from '../grid/gridClipboard'
import { useSelection } from '../selection/useSelection'
import { useClipboard } from './useClipboard'

beforeEach(() => setActivePinia(createPinia()))

/** A grid of texts whose first row holds the column names; it keeps what it is told to write. */
function gridOf(rows: readonly (readonly string[])[]) {
  const columnCount = rows[0]?.length ?? 0
  const selection = useSelection({ rowCount: () => 20_000, colCount: () => columnCount })
  const notices: string[] = []
  const cleared: CellRange[] = []
  const pasted: PlacedPaste[] = []
  const clipboard = useClipboard({
    selection,
    rowCount: () => rows.length,
    columnCount: () => columnCount,
    isBlank: () => rows.flat().every((text) => text === ''),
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
  const cells = pasted.flatMap(({ start, lines }) =>
    lines.flatMap((line, down) =>
      line.map((value, right) => `${start.row + down},${start.col + right} ${value}`),
    ),
  )
  expect(cells).toEqual(written)
  expect(notices).toEqual(ignored ? [scene.clipboard.columnsIgnored(ignored)] : [])
})

it.each([
  {
    name: 'with a summary below it',
    at: [0, 0],
    text: '货\t色\nB1\t蓝\n\n款号\t颜色\n合计\t7',
    kind: 'overwrite',
    count: 4,
  },
  {
    name: 'below its title, too low',
    at: [1, 0],
    text: '订单\n客户\t\t\t电话\n款号\t颜色\t箱\t数\nB1\t蓝\t1\t2',
    kind: 'overwrite',
    count: 2,
  },
  {
    name: 'where the last quantity was typed',
    at: [2, 1],
    text: '颜色\t款号\n蓝\tB1',
    kind: 'overwrite',
    count: 2,
  },
  {
    name: 'beside others, too low',
    at: [1, 1],
    text: '颜色\t数量\n蓝\t2',
    kind: 'cells',
    count: 2,
  },
  { name: 'below the last row', at: [3, 1], text: '颜色\t款号\n蓝\tB1', kind: 'append', count: 2 },
  {
    name: 'whose headers come again',
    at: [1, 0],
    text: 'B1\t蓝\n款号\t颜色\nB2\t黑',
    kind: 'cells',
    count: 3,
  },
  { name: 'of one column', at: [0, 0], text: '颜色\n蓝', kind: 'columns', count: 2 },
])('takes a table $name for $kind', async ({ at: [row = 0, col = 0], text, kind, count }) => {
  const { clipboard, selection, pasted } = gridOf(SHEET)
  selection.selectCell(row, col)
  clipboard.paste(clipboardEvent(text))
  await vi.waitFor(() => expect(pasted).toHaveLength(1))
  expect([pasted[0]?.kind, pasted[0]?.lines.length]).toEqual([kind, count])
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
