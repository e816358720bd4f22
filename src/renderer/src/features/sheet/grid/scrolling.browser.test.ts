import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { frame, openGrid } from './testing/openGrid'

const NAMES = Array.from({ length: 20 }, (_, column) => `n${column}`)
const sheetOfLength = (length: number) =>
  Array.from({ length }, (_, row) => NAMES.map((_name, column) => `${row}/${column}`))

it('shows any part of a long sheet, with no more elements than fit the screen', async () => {
  const { host, scrollTo, shownRows, body } = await openGrid(NAMES, sheetOfLength(20_000))
  expect(shownRows()[0]).toMatch(/^1 n0 n1 n2/)
  expect(shownRows()[1]).toMatch(/^2 0\/0 0\/1 0\/2/)

  await scrollTo(0, 200_000)
  expect(shownRows()[0]).toMatch(/^1 n0 n1/)
  expect(shownRows()[1]).toMatch(/^10002 10000\/0 10000\/1/)

  await scrollTo(body().scrollWidth, body().scrollHeight)
  expect(shownRows().at(-2)).toMatch(/^20001 .*19999\/18 19999\/19$/)
  expect(host.querySelectorAll('.cell').length).toBeLessThan(300)
})

it('keeps frozen columns and the names row in place, and finds the cells under the pointer', async () => {
  const { store, click, scrollTo, shownRows } = await openGrid(NAMES, sheetOfLength(200))
  store.setFrozenColumnCount(2)
  await scrollTo(130, 400)
  expect(shownRows()[0]).toMatch(/^1 n0 n1 n4 n5/)
  expect(shownRows()[1]).toMatch(/^22 20\/0 20\/1 20\/4 20\/5/)

  for (const col of [0, 2]) {
    await click(3, col)
    await userEvent.keyboard('x{Enter}')
  }
  expect(store.rows[22]?.cells.slice(0, 5)).toEqual(['x', '22/1', '22/2', '22/3', 'x'])
  await click(0, 2)
  await userEvent.keyboard('x{Enter}')
  expect(store.columns.slice(0, 5).map(({ name }) => name)).toEqual(['n0', 'n1', 'n2', 'n3', 'x'])
})

it('comes back to the current cell when a text is typed', async () => {
  const { click, body, host, scrollTo } = await openGrid(NAMES, sheetOfLength(1000))
  await click(2, 0)
  await scrollTo(300, 9000)
  await userEvent.keyboard('ab')
  await frame()
  const editor = host.querySelector('input')?.getBoundingClientRect()
  const { left, top } = body().getBoundingClientRect()
  expect([editor?.left, editor?.top]).toEqual([left, top + 20])
})

it('follows the current cell, and starts at the top of a newly loaded sheet', async () => {
  const { click, body, store, shownRows, currentRows } = await openGrid(NAMES, sheetOfLength(100))
  await click(1, 0)
  await userEvent.keyboard('{Control>}{ArrowDown}{ArrowRight}{/Control}')
  await frame()
  expect(shownRows().at(-1)).toMatch(/^101 .*99\/19/)
  expect(currentRows).toEqual([null, 0, 99])

  store.setSheet({ ...store.getSheet(), frozenHeader: false })
  await frame()
  expect([body().scrollTop, body().scrollLeft]).toEqual([0, 0])
  expect(shownRows()[0]).toMatch(/^1 n0 n1/)
  expect(currentRows.at(-1)).toBeNull()
})

it('scrolls under a held button only once the pointer was moved to the edge', async () => {
  const { body, scrollTo } = await openGrid(NAMES, sheetOfLength(100))
  await scrollTo(650, 1000)
  const { left, top } = body().getBoundingClientRect()
  const [right, bottom] = [left + body().clientWidth, top + body().clientHeight]
  const mouse = (type: string, clientX: number, clientY: number) =>
    body().dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  const places = [
    [left + 2, top + 22],
    [right - 2, bottom - 2],
  ] as const

  for (const place of places) {
    mouse('mousedown', ...place)
    mouse('mousemove', place[0] - 1, place[1] + 1)
    for (let frames = 0; frames < 5; frames++) await frame()
    mouse('mouseup', ...place)
    expect([body().scrollLeft, body().scrollTop]).toEqual([650, 1000])
  }
  mouse('mousedown', left + 100, bottom - 60)
  mouse('mousemove', left + 100, bottom + 10)
  await frame()
  await frame()
  mouse('mouseup', left + 100, bottom + 10)
  expect(body().scrollTop).toBeGreaterThan(1000)
})
