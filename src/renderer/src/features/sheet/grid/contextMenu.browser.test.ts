import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { frame, openGrid } from './testing/openGrid'

const NAMES = ['A', 'B', 'C']
const ROWS = Array.from({ length: 40 }, (_, row) => NAMES.map((name) => `${name}${row}`))
const { menu } = sheetOpsTexts

/** The labels of the open menu's enabled commands. */
const offered = () =>
  [...document.querySelectorAll('[role="menu"] button:enabled span:first-child')].map(
    ({ textContent }) => textContent,
  )

it('works on the selection under the pointer, else on what is pressed', async () => {
  const { click } = await openGrid(NAMES, ROWS)
  await click(2, 0)
  await click(4, 1, { modifiers: ['Shift'] })
  await click(6, 0, { modifiers: ['Control'] })
  await click(3, 1, { button: 'right' })
  await frame()
  expect(offered()).toEqual(expect.arrayContaining([menu.insertRows(1), menu.deleteRows(4)]))

  await userEvent.keyboard('{Escape}')
  await click(-1, 2, { button: 'right' })
  await frame()
  expect(offered()).toEqual(
    expect.arrayContaining([menu.deleteRows(40), menu.deleteColumns(1), menu.freezeToColumn('C')]),
  )
})

it('works on the column or row whose head is pressed, not on what crosses it', async () => {
  const { click, cells } = await openGrid(NAMES, ROWS.slice(0, 3))
  await click(2, -1)
  await click(-1, 1, { button: 'right' })
  await userEvent.click(page.getByRole('menuitem', { name: menu.clearContents }))
  expect(cells()).toEqual(['A0  C0', 'A1  C1', 'A2  C2'])
  await click(2, -1, { button: 'right' })
  await userEvent.click(page.getByRole('menuitem', { name: menu.deleteRows(1) }))
  expect(cells()).toEqual(['A0  C0', 'A2  C2'])
})

it('does not open on a blank column letter', async () => {
  const { click, grid } = await openGrid(NAMES, ROWS)
  await click(-1, 5, { button: 'right' })
  await frame()
  expect([offered(), grid().hasSelection()]).toEqual([[], false])
})

it('opens by keyboard below the current cell, even when that was out of view', async () => {
  const { click, body, scrollTo } = await openGrid(NAMES, ROWS)
  await click(2, 1)
  await scrollTo(0, 400)
  await userEvent.keyboard('{Shift>}{F10}{/Shift}')
  await frame()
  await frame()
  const box = document.querySelector('[role="menu"]')?.getBoundingClientRect()
  const { left, top } = body().getBoundingClientRect()
  expect([box?.left, box?.top]).toEqual([left + 65, top + 40])
})
