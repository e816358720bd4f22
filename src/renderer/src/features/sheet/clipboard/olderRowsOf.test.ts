import { expect, it } from 'vitest'
import { toRaw } from 'vue'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { rangeOf } from '@/core/sheet/cellRange'
import { readPaste } from '@/core/sheet/data/readPaste'
import { isAllOut } from '@/stores/printLog/isAllOut'
import { useProjectStore } from '@/stores/project/projectStore'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useSelection } from '../selection/useSelection'
import { gridWrites } from '../grid/gridWrites'
import { useShownRows } from '../grid/useShownRows'
import { olderRowsOf } from './olderRowsOf'

const ORDER = ['a 1', 'b 1', 'c 2', 'd 3']
const BELOW = '下面原有的 2 行也会打印，共 5 张'

it.each([
  { name: 'another order over the first rows', pasted: ['e 1', 'f 1'], says: BELOW },
  { name: 'one that begins with the same article', pasted: ['a 1', 'f 1'], says: BELOW },
  {
    name: 'another order of the same customer',
    header: ['客户', '名', '色', '数'],
    qtyColumnKey: 'D',
    order: ['X a 红 1', 'X b 红 1', 'X c 白 2', 'X d 黑 3'],
    pasted: ['X e 黑 2', 'X f 白 4'],
    says: BELOW,
  },
  { name: 'another article', pasted: ['e 1'] },
  { name: 'the first rows corrected', pasted: ['a 5', 'b 5'] },
  {
    name: 'the first names corrected, which stand before the codes',
    header: ['名', '款', '码', '数'],
    qtyColumnKey: 'D',
    barcodeColumnKey: 'C',
    order: ['a A 1 1', 'b B 2 1', 'c C 3 2', 'd D 4 3'],
    pasted: ['e A', 'f B'],
  },
  { name: 'an order as long', pasted: ['e 1', 'f 1', 'g 1', 'h 1'] },
  { name: 'another order below the first row', at: 2, pasted: ['e 1', 'f 1'] },
  {
    name: 'another order over what a filter shows',
    filter: ['a', 'b', 'c'],
    pasted: ['e 1', 'f 1'],
  },
  { name: 'quantities alone', at: 1, column: 1, pasted: ['7', '8'] },
  {
    name: 'another order over one whose quantities are used up',
    order: ['a 0', 'b 0', 'c 0', 'd 0'],
    pasted: ['e 1', 'f 1'],
  },
  {
    name: 'a table with headers over typed rows',
    pasted: ['名 数', 'e 1'],
    says: '表格里原来的 4 行已经换成粘贴的表格，按 Ctrl+Z 可以撤销',
  },
  {
    name: 'a table with headers over an order that came out in two jobs',
    jobs: [
      ['row0', 'row1'],
      ['row2', 'row3'],
    ],
    pasted: ['名 数', 'e 1'],
  },
  {
    name: 'a table with headers over blank rows',
    order: [' ', ' '],
    qtyColumnKey: null,
    pasted: ['名 数', 'e 1'],
  },
  { name: 'the same table corrected', pasted: ['名 数', 'a 5', 'b 1', 'c 2', 'd 3'] },
])('tells what becomes of the rows under $name: $says', (paste) => {
  const { order = ORDER, at = 1, column = 0, pasted, jobs = [], says = null } = paste
  const { header = ['名', '数'], qtyColumnKey = 'B', barcodeColumnKey = 'A', filter = [] } = paste
  const { store } = openSheet(header, ...order.map((line) => line.split(' ')))
  store.setPrintConfig({ ...store.printConfig, barcodeColumnKey, qtyColumnKey })
  useProjectStore().printLogs = jobs.map((rowIds) => loggedJob({ rowIds }))
  const shown = useShownRows(store)
  shown.setColumnFilter(0, new Set(filter), order.length)
  const selection = useSelection({ rowCount: () => 5, colCount: () => 2 })
  const { columns, printConfig } = store
  const shownRows = shown.visibleRowIndexes.value
  const before = { columns, rows: toRaw(store.rows), printConfig, shownRows, isAllOut }
  const place = { row: at, col: column }
  const block = readPaste(
    pasted.map((line) => line.split(' ')),
    rangeOf(place, place),
    before,
  )
  const tell = olderRowsOf(block, before)
  gridWrites(store, shown, selection).applyPaste(block)
  expect(tell()).toBe(says)
})
