import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openGrid } from './testing/openGrid'

const SHEET = ['款号 条码 数量', 'A1 K1 3', 'A2 K2 4']

type Order = Awaited<ReturnType<typeof openOrder>>

async function openOrder() {
  const [names = [], ...rows] = SHEET.map((line) => line.split(' '))
  const grid = await openGrid(names, rows)
  grid.store.setPrintConfig({
    ...grid.store.printConfig,
    qtyColumnKey: 'C',
    barcodeColumnKey: 'B',
  })
  const lines = () => [grid.store.columns.map(({ name }) => name).join(' '), ...grid.cells()]
  return { ...grid, lines }
}

it.each<{
  what: string
  /** Row 0 holds the names, row -1 the letters. */
  at: [row: number, col: number]
  keys?: string
  pasted?: string
  lines: string[]
}>([
  {
    what: 'a name begins a column',
    at: [0, 3],
    keys: '价{Enter}',
    lines: ['款号 条码 数量 价', 'A1 K1 3 ', 'A2 K2 4 '],
  },
  {
    what: 'a text begins a column, also one place further right',
    at: [2, 4],
    keys: '59{Enter}',
    lines: ['款号 条码 数量 ', 'A1 K1 3 ', 'A2 K2 4 59'],
  },
  {
    what: 'Tab leads there',
    at: [1, 2],
    keys: '{Tab}59{Enter}',
    lines: ['款号 条码 数量 ', 'A1 K1 3 59', 'A2 K2 4 '],
  },
  {
    what: 'a held arrow does not',
    at: [1, 0],
    keys: '{ArrowRight>5/}59{Enter}',
    lines: ['款号 条码 数量', 'A1 K1 59', 'A2 K2 4'],
  },
  {
    what: 'a text in the corner begins a row and a column',
    at: [3, 3],
    keys: '59{Enter}',
    lines: ['款号 条码 数量 ', 'A1 K1 3 ', 'A2 K2 4 ', '   59'],
  },
  {
    what: 'a pasted column keeps its header',
    at: [-1, 3],
    pasted: '价\n59\n79',
    lines: ['款号 条码 数量 价', 'A1 K1 3 59', 'A2 K2 4 79'],
  },
  {
    what: 'a pasted column without one begins where it is pasted',
    at: [2, 3],
    pasted: '59\n79',
    lines: ['款号 条码 数量 ', 'A1 K1 3 ', 'A2 K2 4 59', '   79'],
  },
])('beside the sheet $what', async ({ at, keys, pasted, lines: expected }) => {
  const { click, clipboard, lines, store } = await openOrder()
  await click(1, 0)
  await click(...at)
  if (keys) await userEvent.keyboard(keys)
  if (pasted) clipboard('paste', pasted)
  await expect.poll(lines).toEqual(expected)
  expect(store.printConfig).toMatchObject({ qtyColumnKey: 'C', barcodeColumnKey: 'B' })
  store.undo()
  expect([lines(), store.canUndo]).toEqual([SHEET, false])
})

it.each<{ what: string; from: [row: number, col: number]; keys: string; lines: string[] }>([
  {
    what: 'goes on in that',
    from: [1, 2],
    keys: '7{Tab}{Enter}8{Tab}{Enter}9{Tab}{Enter}5{Enter}',
    lines: ['A1 K1 7', 'A2 K2 8', '  9', '  5'],
  },
  {
    what: 'goes back in that with Shift',
    from: [2, 2],
    keys: '7{Tab}{Shift>}{Enter}{/Shift}8{Enter}',
    lines: ['A1 K1 8', 'A2 K2 7'],
  },
  {
    what: 'stays beside it behind an arrow key only',
    from: [1, 2],
    keys: '{Tab}{Tab}{Enter}8{Tab}{ArrowUp}{Enter}5{Enter}',
    lines: ['A1 K1 3 ', 'A2 K2 8 5'],
  },
])('Enter after a Tab past the last column $what', async ({ from, keys, lines: expected }) => {
  const { cells, click } = await openOrder()
  await click(...from)
  await userEvent.keyboard(keys)
  expect(cells()).toEqual(expected)
})

it.each([
  { what: 'typed', write: () => userEvent.keyboard('59{Enter}') },
  { what: 'pasted', write: ({ clipboard }: Order) => clipboard('paste', '59\n79') },
])(
  'the undo of what was $what beside the sheet leaves what was chosen since',
  async ({ write }) => {
    const order = await openOrder()
    const { click, store } = order
    await click(1, 3)
    await write(order)
    await expect.poll(() => store.columns).toHaveLength(4)
    store.setQtyColumn('A')
    store.setPrintRange('rows', 2, 2)
    store.undo()
    const chosen = { qtyColumnKey: 'A', rangeMode: 'rows', rangeStart: 2, rangeEnd: 2 }
    expect(store.printConfig).toMatchObject(chosen)
  },
)

it('nothing is written beside the sheet without a text', async () => {
  const { click, lines, store } = await openOrder()
  await click(1, 3)
  await userEvent.keyboard('{Delete}5{Backspace}{Enter}{F2}{Enter}')
  expect([lines(), store.canUndo]).toEqual([SHEET, false])
})

it('each empty letter that is pressed begins a column, while the text of the last is still open', async () => {
  const { click, lines } = await openOrder()
  await click(-1, 3)
  await userEvent.keyboard('价')
  await click(-1, 4)
  await userEvent.keyboard('色{Enter}')
  expect(lines()[0]).toBe('款号 条码 数量 价 色')
})

it('what is typed after the undo of two columns begins one', async () => {
  const { click, lines, store, clipboard } = await openOrder()
  await click(0, 3)
  clipboard('paste', '价\t色\n59\t红')
  await expect.poll(() => store.columns).toHaveLength(5)
  await click(1, 4)
  store.undo()
  await userEvent.keyboard('红{Enter}')
  expect(lines()).toEqual(['款号 条码 数量 ', 'A1 K1 3 红', 'A2 K2 4 '])
})

it('what is typed beside the sheet once only quantities may be changed is one', async () => {
  const { click, lines, store } = await openOrder()
  await click(1, 3)
  store.setEditPolicy({ readOnly: true, qtyEditable: true })
  await userEvent.keyboard('9{Enter}8{Enter}')
  expect(lines()).toEqual(['款号 条码 数量', 'A1 K1 9', 'A2 K2 8'])
})

it('an empty letter ends no quantity where no column can be begun', async () => {
  const { click, lines, store } = await openOrder()
  store.setEditPolicy({ readOnly: true, qtyEditable: true })
  await click(1, 2)
  await userEvent.keyboard('7')
  await click(-1, 3)
  await userEvent.keyboard('9{Enter}')
  expect(lines()[1]).toBe('A1 K1 79')
})

it('what is typed after a narrower table came is in its last column', async () => {
  const { click, lines, store } = await openOrder()
  await click(1, 2)
  store.importRows('overwrite', ['款号', '数量'], [['B1', '5']])
  await userEvent.keyboard('6{Enter}')
  expect(lines()).toEqual(['款号 数量', 'B1 6'])
})

it.each<{
  what: string
  from: [row: number, col: number]
  to: [row: number, col: number]
  at: [row: number, col: number]
  lines: string[]
}>([
  { what: 'the first rows, in place', from: [0, 0], to: [1, 2], at: [0, 0], lines: SHEET },
  { what: 'two columns of those, in place', from: [0, 0], to: [1, 1], at: [0, 0], lines: SHEET },
  {
    what: 'the first row, one lower',
    from: [0, 0],
    to: [1, 1],
    at: [1, 0],
    lines: ['款号 条码 数量', '款号 条码 3', 'A1 K1 4'],
  },
  {
    what: 'the last columns, before the first',
    from: [0, 1],
    to: [2, 2],
    at: [0, 0],
    lines: ['条码 数量 数量', 'K1 3 3', 'K2 4 4'],
  },
])('a part of the sheet is no new one: $what', async ({ from, to, at, lines: expected }) => {
  const { click, clipboard, lines, store } = await openOrder()
  await click(...from)
  await click(...to, { modifiers: ['Shift'] })
  const copied = clipboard('copy')
  await click(...at)
  clipboard('paste', copied)
  await expect.poll(() => store.canUndo).toBe(true)
  expect(lines()).toEqual(expected)
})
