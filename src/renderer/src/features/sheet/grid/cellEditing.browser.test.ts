import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { compose, giveUpComposition, typeChinese } from '@/testing/inputMethod'
import { frame, openGrid } from './testing/openGrid'

const NAMES = ['款号', '数量']
const ROWS = [
  ['A1', '12'],
  ['A2', '3'],
]

it.each([
  { does: 'replaces the text by what is typed', keys: '5{Enter}7{Enter}', cells: ['A1 5', 'A2 7'] },
  { does: 'goes on with the text after F2', keys: '{F2}0{Enter}', cells: ['A1 120', 'A2 3'] },
  { does: 'drops it with Escape', keys: '5{Escape}', cells: ['A1 12', 'A2 3'] },
  {
    does: 'goes left with Shift+Tab',
    keys: '5{Shift>}{Tab}{/Shift}B{Tab}',
    cells: ['B 5', 'A2 3'],
  },
  {
    does: 'goes on with an arrow key behind a new text only',
    keys: '5{ArrowDown}7{ArrowUp}{F2}1{ArrowDown}2{Enter}',
    cells: ['A1 512', 'A2 7'],
  },
  {
    does: 'goes on below the last row with new ones',
    keys: '{ArrowDown}1{Enter}2{Shift>}{Tab}{/Shift}A3{Enter}A4{Enter}{Enter}',
    cells: ['A1 12', 'A2 1', 'A3 2', 'A4 '],
  },
  {
    does: 'begins no row with a text that is given up',
    keys: '{ArrowDown}{ArrowDown}2{Escape}{Delete}{F2}{Enter}3{Backspace}{Enter}',
    cells: ['A1 12', 'A2 3'],
  },
  {
    does: 'keeps a text whose replacement is undone',
    keys: '56{Control>}z{/Control}{Enter}7{Enter}',
    cells: ['A1 12', 'A2 7'],
  },
  {
    does: 'takes a replacement that is done again',
    keys: '56{Control>}z{Shift>}z{/Shift}{/Control}{Enter}7{Enter}',
    cells: ['A1 56', 'A2 7'],
  },
  {
    does: 'breaks the line of a new text',
    keys: '5{Alt>}{Enter}{/Alt}6{Enter}7{Enter}',
    cells: ['A1 5\n6', 'A2 7'],
  },
  {
    does: 'jumps and clears nothing',
    keys: '{Control>}{ArrowDown}{/Control}9{Enter}',
    cells: ['A1 12', 'A2 9'],
  },
])('$does', async ({ keys, cells: expected }) => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.keyboard(keys)
  expect(cells()).toEqual(expected)
})

it.each([
  { text: '棉\n95%\n', keys: 'x', edited: '棉\n95%\nx' },
  { text: '棉\r\n麻\r\n丝', keys: '{Backspace}{Backspace}', edited: '棉\r\n麻' },
  { text: '按↵\n键', keys: '{Home}x', edited: 'x按↵\n键' },
  { text: '按↵键', keys: '{Alt>}{Enter}{/Alt}x', edited: '按↵键\nx' },
])('keeps the line breaks of $text that are not deleted', async ({ text, keys, edited }) => {
  const { click, cells } = await openGrid(['成分'], [[text]])
  await click(1, 0)
  await userEvent.keyboard(`{F2}${keys}{Enter}`)
  expect(cells()).toEqual([edited])
})

it('takes Chinese from the first letter on, straight onto a cell', async () => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await typeChinese('ni', '你')
  await typeChinese('hao', '好')
  await userEvent.keyboard('{Enter}')
  await typeChinese('hong', '红')
  await userEvent.keyboard('{Tab}')
  expect(cells()).toEqual(['你好 12', '红 3'])
})

it('keeps half a composition in its cell when another one is pressed', async () => {
  const { click, cells, host } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await compose('ni')
  await click(2, 1)
  expect(cells()).toEqual(['ni 12', 'A2 3'])
  expect(host.querySelector('input')?.value).toBe('')
})

it.each([
  { does: 'leaves a cell as it was', before: '{Escape}', after: '{Tab}', text: '12' },
  { does: 'goes on with its text after F2', before: '{Escape}', after: '{F2}0{Tab}', text: '120' },
  { does: 'leaves it empty if it was emptied', before: '5{Backspace}', after: '{Tab}', text: '' },
])('$does when a composition is given up', async ({ before, after, text }) => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.keyboard(before)
  await compose('ni')
  await giveUpComposition()
  await userEvent.keyboard(after)
  expect(cells()).toEqual([`A1 ${text}`, 'A2 3'])
})

it('stays open while another window is in front', async () => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await userEvent.keyboard('YR')
  // The field stays the page's active element: that is how it sees the window lose the focus.
  document.activeElement?.dispatchEvent(new FocusEvent('blur'))
  // For the preview, which may be that window.
  expect(cells()).toEqual(['YR 12', 'A2 3'])
  await userEvent.keyboard('-9{Enter}')
  expect(cells()).toEqual(['YR-9 12', 'A2 3'])
})

it('hands its text over also while another window is in front', async () => {
  const { click, cells, grid, host } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await userEvent.keyboard('N')
  // No field hears of its blur then.
  host.addEventListener('blur', (event) => event.stopPropagation(), { capture: true })
  grid().finishEdit()
  expect(cells()).toEqual(['N 12', 'A2 3'])
})

it.each([
  { keys: '20{Enter}', cells: ['A1 120', 'A2 3'] },
  { keys: '{Escape}', cells: ['A1 12', 'A2 3'] },
])(
  'hands the beginning of a number over and takes $keys behind it',
  async ({ keys, cells: ended }) => {
    const { click, cells, grid } = await openGrid(NAMES, ROWS)
    await click(1, 1)
    await userEvent.keyboard('1')
    grid().handOverEdit()
    expect(cells()).toEqual(['A1 1', 'A2 3'])
    await userEvent.keyboard(keys)
    expect(cells()).toEqual(ended)
  },
)

it('keeps what is typed below the last row in a row of its own, whatever comes meanwhile', async () => {
  const { click, cells, grid, store } = await openGrid(NAMES, ROWS)
  await click(7, 0)
  store.appendRows([{ id: 'new', checked: true, cells: ['A3', '4'] }])
  await userEvent.keyboard('A')
  grid().handOverEdit()
  expect([cells().at(-1), store.rows.at(-1)?.checked]).toEqual(['A ', true])
  await userEvent.keyboard('{Escape}')
  expect(cells()).toEqual(['A1 12', 'A2 3', 'A3 4'])

  await userEvent.keyboard('B{Tab}')
  store.undo()
  await frame()
  await userEvent.keyboard('9{Enter}')
  expect(cells()).toEqual(['A1 12', 'A2 3', 'A3 4', '9 '])
})

it('leads undo to the cell of its text, and redo to where the user was', async () => {
  const rows = Array.from({ length: 1000 }, (_, row) => [`A${row}`, '3'])
  const { click, cells, store, body } = await openGrid(NAMES, rows)
  const replay = async (step: 'undo' | 'redo') => {
    body().scrollTop = 9000
    await frame()
    store[step]()
    await frame()
  }
  await click(1, 1)
  await userEvent.keyboard('30{Enter}')
  await replay('undo')
  expect(body().scrollTop).toBe(0)
  await replay('redo')
  await userEvent.keyboard('31{Enter}')
  await replay('undo')
  await replay('undo')
  await userEvent.keyboard('20{Enter}')
  expect(cells().slice(0, 2)).toEqual(['A0 20', 'A1 3'])
  await userEvent.keyboard('21{Enter}')
  expect(cells().slice(0, 2)).toEqual(['A0 20', 'A1 21'])
})

it('writes what is scanned during a long undo when that is over, and pastes nothing', async () => {
  const rows = Array.from({ length: 1100 }, (_, row) => [`A${row}`])
  const { click, cells, host, store } = await openGrid(['款号'], rows)
  const field = host.querySelector('input')!
  const clear = { startRowIndex: 0, endRowIndex: 1099, startColIndex: 0, endColIndex: 0 }
  store.clearCells([clear])
  await click(1, 0)
  const undone = store.undo()
  for (const code of ['B1', 'B2']) {
    field.value = code
    field.dispatchEvent(new InputEvent('input', { bubbles: true }))
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  }
  const paste = new ClipboardEvent('paste', { bubbles: true, cancelable: true })
  expect(field.dispatchEvent(paste)).toBe(false)
  await undone
  expect(cells().slice(0, 3)).toEqual(['B1', 'B2', 'A2'])
})

it('takes what is typed while the project is saved', async () => {
  const { click, cells, change } = await openGrid(NAMES, ROWS, { projectBusy: true })
  await click(1, 1)
  await userEvent.keyboard('7')
  await change({ projectBusy: false })
  await userEvent.keyboard('70{Enter}')
  expect(cells()).toEqual(['A1 770', 'A2 3'])
})

it.each([
  { type: 'cut', written: '' },
  { type: 'paste', written: '770' },
])('takes a $type while the project is saved', async ({ type, written }) => {
  const { click, cells } = await openGrid(NAMES, ROWS, { projectBusy: true })
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', '770')
  await click(1, 1)
  const event = new ClipboardEvent(type, { clipboardData, bubbles: true })
  document.activeElement?.dispatchEvent(event)
  await expect.poll(cells).toEqual([`A1 ${written}`, 'A2 3'])
})

it('brings no text of an earlier cell back when the browser undoes by itself', async () => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.keyboard('770{Enter}')
  await userEvent.keyboard('{Control>}z{Shift>}z{/Shift}{/Control}{Enter}')
  expect(cells()).toEqual(['A1 770', 'A2 3'])
})

it('still has the keyboard after a press of the wheel', async () => {
  const { click, cells, body } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.click(body(), { button: 'middle' })
  await userEvent.keyboard('770{Enter}')
  expect(cells()).toEqual(['A1 770', 'A2 3'])
})

it('takes no end of a text whose beginning was refused', async () => {
  const { click, cells, store } = await openGrid(NAMES, ROWS)
  store.setEditPolicy({ readOnly: true, qtyEditable: false })
  await click(1, 0)
  await userEvent.keyboard('7')
  store.setEditPolicy({ readOnly: false, qtyEditable: true })
  await userEvent.keyboard('7{Shift>}A{/Shift}{Enter}8{Enter}')
  expect(cells()).toEqual(['A1 12', '8 3'])
})

it('leaves a text as it is that was only looked at', async () => {
  const text = `两\n行${'x'.repeat(600)}`
  const { click, store, notices } = await openGrid(NAMES, [[text, '1']])
  await click(1, 0)
  await userEvent.keyboard('{F2}{Enter}')
  expect([store.rows[0]?.cells[0], notices, store.canUndo]).toEqual([text, [], false])
})

it.each([
  { name: 'looked at', typed: '{F2}', end: '{Enter}' },
  { name: 'handed over', typed: '120', end: '{Enter}' },
  { name: 'handed over and given up', typed: '120', end: '{Escape}' },
])('brings no quantity back that was $name when a print cleared it', async ({ typed, end }) => {
  const { click, cells, store, grid } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.keyboard(typed)
  grid().handOverEdit()
  store.applyAutoClear([{ rowIndex: 0, colIndex: 1, value: '0' }])
  await userEvent.keyboard(end)
  expect(cells()).toEqual(['A1 0', 'A2 3'])
})

it('renames a column in the names row', async () => {
  const { click, store } = await openGrid(NAMES, ROWS)
  await click(0, 1, { clickCount: 2 })
  await userEvent.keyboard('件{Enter}')
  expect(store.columns.map(({ name }) => name)).toEqual(['款号', '数量件'])
})

it('writes to the cell where the edit began, whatever is pressed next', async () => {
  const { click, store, cells, host } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await userEvent.keyboard('N')
  await click(-1, 1)
  expect(cells()).toEqual(['N 12', 'A2 3'])
  expect(store.columns[1]?.name).toBe('数量')
  await userEvent.keyboard('{F2}')
  expect(host.querySelector('input')?.value).toBe('数量')
})

it('drops an open edit when another sheet is loaded', async () => {
  const editing: boolean[] = []
  const { click, store, cells } = await openGrid(NAMES, ROWS, {
    onEditing: (isOpen: boolean) => editing.push(isOpen),
  })
  await click(1, 0)
  await userEvent.keyboard('N')
  store.setSheet(sheetOf(NAMES, [['B1', '1']]))
  await expect.poll(() => editing).toEqual([true, false])
  expect(cells()).toEqual(['B1 1'])
})

it.each([
  { place: 'in the sheet', col: 1, written: ['A0 1', 'A1 12', 'A2 770'] },
  { place: 'beside it', col: 2, written: ['A0 1 ', 'A1 12 ', 'A2 3 770'] },
])('leads back to the current cell $place when that is loaded again', async ({ col, written }) => {
  const { click, store, cells, grid } = await openGrid(NAMES, ROWS)
  await click(2, col)
  const goBack = grid().notePlace()
  const { rows, ...sheet } = store.getSheet()
  store.setSheet({ ...sheet, rows: [{ id: 'new', checked: true, cells: ['A0', '1'] }, ...rows] })
  await goBack()
  await frame()
  await userEvent.keyboard('770{Enter}')
  expect(cells()).toEqual(written)
})

it('cuts a very long text and says so', async () => {
  const { click, store, notices, host } = await openGrid(NAMES, ROWS)
  await click(1, 0)
  await userEvent.keyboard('{F2}')
  const editor = host.querySelector('input')
  if (editor) await userEvent.fill(editor, 'x'.repeat(600))
  await userEvent.keyboard('{Enter}')
  expect(store.rows[0]?.cells[0]).toHaveLength(500)
  expect(notices).toEqual([scene.cellTextTruncated(500)])
})

it('lets a printer account type quantities only, and says why', async () => {
  const { click, store, cells, notices } = await openGrid(NAMES, ROWS)
  store.setQtyColumn('B')
  store.setEditPolicy({ readOnly: true, qtyEditable: true })
  await click(1, 0)
  await typeChinese('n', '你')
  await userEvent.keyboard('{Tab}6{Enter}7{Enter}8{Enter}')
  expect(cells()).toEqual(['A1 6', 'A2 7'])
  expect([...new Set(notices)]).toEqual([scene.sheet.printerMode.sheetReadOnly])
})
