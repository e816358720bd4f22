import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { frame, openGrid } from './testing/openGrid'

const NAMES = ['款号', '颜色', '数量']
const ROWS = [
  ['A1', '红', '1'],
  ['A2', '蓝', '2'],
  ['A3', '红', '3'],
  ['A4', '蓝', '4'],
  ['A5', '', '5'],
]
const { menu } = sheetOpsTexts

type Grid = ReturnType<Awaited<ReturnType<typeof openGrid>>['grid']>

/** The grid with only the rows 3 and 5 in view, and blank ones from 7 on. */
async function openBlueRows() {
  const opened = await openGrid(NAMES, ROWS)
  await filterColumn('颜色', '蓝')
  const lines = ['1 款号 颜色 数量', '3 A2 蓝 2', '5 A4 蓝 4', '7']
  expect(opened.shownRows().slice(0, 4)).toEqual(lines)
  return opened
}

async function filterColumn(name: string, keyword: string): Promise<void> {
  const column = NAMES.indexOf(name)
  const button = document.querySelector<HTMLElement>(`[data-filter-column="${column}"]`)
  if (button) button.dataset.testid = name
  await page.getByTestId(name).click()
  await page.getByPlaceholder(scene.filterSearch).fill(keyword)
  await page.getByRole('button', { name: scene.filterConfirm }).click()
  await frame()
}

async function choose(label: string): Promise<void> {
  await page.getByRole('menuitem', { name: label }).click()
  await frame()
}

it('shows the rows with the searched value, marks the column, and goes back', async () => {
  const { grid, shownRows, host, store } = await openBlueRows()
  expect(host.querySelectorAll('.xl-filter-on')).toHaveLength(1)
  expect([grid().hasFilters(), grid().hasSelection()]).toEqual([true, false])
  expect([2, 3].map((row) => grid().hidesRow((index: number) => index === row))).toEqual([
    true,
    false,
  ])

  // A corrected cell must not vanish under the hand.
  store.setCell(1, 1, '绿')
  await frame()
  expect(shownRows()[1]).toBe('3 A2 绿 2')

  grid().clearFilters()
  await frame()
  expect(shownRows().slice(1, 4)).toEqual(['2 A1 红 1', '3 A2 绿 2', '4 A3 红 3'])
  expect(host.querySelector('.xl-filter-on')).toBeNull()
})

it('closes the filter with Escape, and gives the sheet its keys back', async () => {
  const { click, cells } = await openGrid(NAMES, ROWS)
  await click(1, 2)
  document.querySelector<HTMLElement>('[data-filter-column="1"]')!.dataset.testid = 'filter'
  // The key may come in the millisecond in which it opens.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByTestId('filter').click()
  await userEvent.keyboard('{Escape}')
  expect(document.querySelector('[data-role="filter-panel"]')).toBeNull()
  await userEvent.keyboard('7{Enter}')
  expect(cells()[0]).toBe('A1 红 7')
})

it('changes nothing in rows that are hidden', async () => {
  const { click, store, cells, grid } = await openBlueRows()
  await click(1, 2)
  await click(2, 2, { modifiers: ['Shift'] })
  grid().clearSelectionContents()
  expect(cells()).toEqual(['A1 红 1', 'A2 蓝 ', 'A3 红 3', 'A4 蓝 ', 'A5  5'])

  const tick = '[data-role="grid-index"] [data-row="0"] .box'
  document.querySelector<HTMLElement>(tick)?.click()
  expect(store.rows.map(({ checked }) => checked)).toEqual([true, false, true, false, true])

  await click(1, 2, { button: 'right' })
  await choose(menu.deleteRows(2))
  expect(cells()).toEqual(['A1 红 1', 'A3 红 3', 'A5  5'])
})

it('writes nowhere while the row of the current cell is hidden', async () => {
  const { click, cells, store } = await openGrid(NAMES, ROWS)
  await click(5, 0)
  await filterColumn('颜色', '蓝')
  await userEvent.keyboard('x{Enter}')
  expect([cells()[3], store.canUndo]).toEqual(['A4 蓝 4', false])
})

it.each([
  { event: 'the filters are cleared', change: (grid: Grid) => grid.clearFilters() },
  { event: 'a hidden row is shown', change: (grid: Grid) => grid.scrollToDataRow(0) },
])('writes a text into the row where it was begun when $event meanwhile', async ({ change }) => {
  const { click, cells, grid } = await openBlueRows()
  await click(1, 2)
  await userEvent.keyboard('9')
  change(grid())
  await frame()
  expect(cells()).toEqual(['A1 红 1', 'A2 蓝 9', 'A3 红 3', 'A4 蓝 4', 'A5  5'])
})

it('keeps rows in view that were inserted under a filter, until the next one', async () => {
  const { click, shownRows, store } = await openBlueRows()
  await click(2, 0, { button: 'right' })
  await choose(menu.insertRows(1))
  expect(shownRows().slice(1, 4)).toEqual(['3 A2 蓝 2', '5', '6 A4 蓝 4'])
  store.deleteColumns([0])
  await frame()
  expect(shownRows().slice(0, 4)).toEqual(['1 颜色 数量', '3 蓝 2', '5', '6 蓝 4'])
})

it('keeps all rows in view when a text begins a column', async () => {
  const { click, cells } = await openBlueRows()
  await click(1, 1)
  await userEvent.keyboard('绿{Tab}{Tab}59{Enter}79{Enter}')
  expect(cells()).toEqual(['A1 红 1 ', 'A2 绿 2 59', 'A3 红 3 ', 'A4 蓝 4 79', 'A5  5 '])
})

it('says that all rows are filtered away, and offers them back', async () => {
  const { store, shownRows } = await openBlueRows()
  store.deleteRows([1, 3])
  await page.getByRole('button', { name: scene.emptyState.clearFilter }).click()
  await frame()
  expect(shownRows().slice(1, 4)).toEqual(['2 A1 红 1', '3 A3 红 3', '4 A5  5'])
})

it('shows a row that is searched for although it is hidden, until the search ends', async () => {
  const { search, shownRows } = await openBlueRows()
  search.setKeyword('A3')
  search.next()
  await frame()
  expect(shownRows().slice(1, 4)).toEqual(['3 A2 蓝 2', '4 A3 红 3', '5 A4 蓝 4'])
  expect(search.hints.value).toContain(scene.search.revealedHiddenRow)
  // The focus is in the grid, where Escape ends the search.
  await userEvent.keyboard('{Escape}')
  await frame()
  expect(shownRows().slice(1, 3)).toEqual(['3 A2 蓝 2', '5 A4 蓝 4'])
})

it('applies the filters again after undo and redo', async () => {
  const { shownRows, store } = await openGrid(NAMES, ROWS)
  store.setCell(1, 1, 'X')
  await filterColumn('颜色', '蓝')
  const blueRows = async () => {
    await frame()
    return shownRows().filter((row) => row.includes(' A'))
  }
  store.undo()
  expect(await blueRows()).toEqual(['3 A2 蓝 2', '5 A4 蓝 4'])
  store.redo()
  expect(await blueRows()).toEqual(['5 A4 蓝 4'])
})

it('keeps the current cell in its row when updated rows make the filters decide again', async () => {
  const { click, store, grid, cells } = await openGrid(NAMES, [...ROWS, ['A6', '蓝', '6']])
  await filterColumn('颜色', '蓝')
  await click(1, 1)
  await userEvent.keyboard('绿{Enter}')
  const goBack = grid().notePlace()
  const [row] = store.rows
  // Only rows that come make the filters decide again.
  const changed = { id: row?.id ?? '', checked: true, cells: ['A1', '红', '9'] }
  const added = { id: 'new', checked: true, cells: ['A7', '红', '7'] }
  store.takeRows([
    { rowIndex: 0, row: changed },
    { rowIndex: store.rows.length, row: added },
  ])
  await goBack()
  await userEvent.keyboard('黑{Enter}')
  expect(cells().slice(3, 6)).toEqual(['A4 黑 4', 'A5  5', 'A6 蓝 6'])
})

it('keeps the current cell in its row when an undo makes the filters decide again', async () => {
  const { click, store, cells } = await openGrid(NAMES, [...ROWS, ['A6', '蓝', '6']])
  await filterColumn('颜色', '蓝')
  await click(1, 1)
  await userEvent.keyboard('绿{Enter}{Enter}')
  store.setCell(3, 1, '紫')
  store.undo()
  await frame()
  await userEvent.keyboard('黑{Enter}')
  expect(cells().slice(3)).toEqual(['A4 蓝 4', 'A5  5', 'A6 黑 6'])
})

it('stays where it is when a filter hides the row of an undone text', async () => {
  const { click, store, cells, shownRows } = await openGrid(NAMES, ROWS)
  await click(1, 1)
  await userEvent.keyboard('蓝{Enter}')
  await filterColumn('颜色', '蓝')
  await click(2, 1)
  store.undo()
  await frame()
  expect(shownRows().slice(1, 3)).toEqual(['3 A2 蓝 2', '5 A4 蓝 4'])
  await userEvent.keyboard('黑{Enter}')
  expect(cells()).toEqual(['A1 红 1', 'A2 黑 2', 'A3 红 3', 'A4 蓝 4', 'A5  5'])
})

it('opens out of a cell that is being typed in, and takes the next keys', async () => {
  const { click, cells, shownRows } = await openGrid(NAMES, ROWS)
  await click(1, 2)
  await userEvent.keyboard('7')
  const button = page.elementLocator(document.querySelector('[data-filter-column="2"]')!)
  await button.click({ delay: 60 })
  await page.getByText(scene.filterSearchApplies).click({ delay: 60 })
  await userEvent.keyboard('5')
  await page.getByPlaceholder(scene.filterSearch).click({ delay: 60 })
  await userEvent.keyboard('7{Enter}')
  await frame()
  expect([cells()[0], shownRows()[1]]).toEqual(['A1 红 7', '2 A1 红 7'])
})
