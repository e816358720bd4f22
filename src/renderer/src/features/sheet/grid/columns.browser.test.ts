import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { frame, openGrid } from './testing/openGrid'

const ROWS = [
  ['b', '一段相当长的洗涤说明'],
  ['a', ''],
]

function drag(from: number, to: number): void {
  const head = document.querySelector('[data-column="1"]')
  const at = (clientX: number) => ({ clientX, clientY: 10, bubbles: true })
  head?.dispatchEvent(new MouseEvent('mousedown', at(from)))
  window.dispatchEvent(new MouseEvent('mousemove', at(to)))
  window.dispatchEvent(new MouseEvent('mouseup', at(to)))
}

it.each([
  { by: 100, width: 165 },
  { by: 900, width: 600 },
  { by: -300, width: 30 },
])('makes a column $width pixels wide when its edge is dragged by $by', async ({ by, width }) => {
  const { store } = await openGrid(['A', 'B'], ROWS)
  const edge = 78 + 65
  drag(edge + 2, edge + 2 + by)
  expect(store.columns.map((column) => column.width)).toEqual([width, 65])
  expect(store.canUndo).toBe(true)
})

it('fits a column to its longest text in view', async () => {
  const { store, host } = await openGrid(['A', 'B'], ROWS)
  const head = host.querySelector('[data-column="1"]')
  const place = { clientX: 78 + 130, clientY: 10, bubbles: true }
  head?.dispatchEvent(new MouseEvent('dblclick', place))
  await frame()
  const cell = [...host.querySelectorAll('.cell')].find(
    ({ textContent }) => textContent === ROWS[0]?.[1],
  )
  expect(store.columns[1]?.width).toBeGreaterThan(130)
  expect(cell?.scrollWidth).toBe(cell?.clientWidth)
})

it('sorts by the buttons in a column letter, which select nothing', async () => {
  const { cells, host, grid } = await openGrid(['A', 'B'], ROWS)
  const head = host.querySelector('[data-column="0"]')
  const sort = head?.querySelector(`[title="${sheetOpsTexts.menu.sortAscending}"]`)
  if (head) await userEvent.hover(head)
  if (sort) await userEvent.click(sort)
  expect(cells()[0]).toBe('a ')
  expect(grid().hasSelection()).toBe(false)
})

it('freezes no more columns than leave room to scroll', async () => {
  const names = Array.from({ length: 12 }, (_, column) => `${column}`)
  const { store, click, grid, notices } = await openGrid(names, [names])
  await click(1, 8)
  grid().runSheetMenuAction('freezeColumns')
  expect(notices).toEqual([sheetOpsTexts.notice.freezeTooWide])
  await click(1, 7)
  grid().runSheetMenuAction('freezeColumns')
  expect(store.frozenColumnCount).toBe(8)
  expect(grid().menuActionDisabled('freezeColumns')).toBe(true)
})

it('says that every row prints one label once the quantity column is deleted', async () => {
  const { store, click, grid, notices } = await openGrid(['A', 'B', '数量'], [['a', 'b', '40']])
  store.setQtyColumn('C')
  await click(1, 0)
  grid().runSheetMenuAction('deleteColumns')
  expect([store.totalPieces, notices]).toEqual([40, []])
  await click(1, 1)
  grid().runSheetMenuAction('deleteColumns')
  expect([store.totalPieces, notices]).toEqual([1, [sheetOpsTexts.notice.qtyColumnDeleted]])
})
