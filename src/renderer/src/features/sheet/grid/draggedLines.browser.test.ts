import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { frame, openGrid } from './testing/openGrid'

const NAMES = ['款号', '颜色', '数量']
const ROWS = Array.from({ length: 100 }, (_, row) => [`A${row}`, '红', '1'])

async function openDrag() {
  const opened = await openGrid(NAMES, ROWS)
  // The grid draws all rows once it knows its size.
  await frame()
  const { left, top } = opened.body().getBoundingClientRect()

  /** By pixels from the corner of the cells, which letters and numbers lie above and left of. */
  function mouse(type: string, x: number, y: number): void {
    const place = { clientX: left + x, clientY: top + y }
    const target = document.elementFromPoint(place.clientX, place.clientY) ?? document.body
    target.dispatchEvent(new MouseEvent(type, { ...place, bubbles: true }))
  }

  /** What the sheet loses when the selection is emptied: column names, then rows. */
  function cleared(): unknown[] {
    opened.grid().clearSelectionContents()
    const isBlank = (text: string) => text.trim() === ''
    const names = opened.store.columns.flatMap(({ name }, col) => (isBlank(name) ? col : []))
    return [names, opened.cells().flatMap((cells, row) => (isBlank(cells) ? row : []))]
  }
  return { ...opened, mouse, cleared }
}

it.each([
  { what: 'row numbers', from: [-60, 30], to: [-60, 70], cleared: [[], [0, 1, 2]] },
  {
    what: 'row numbers upwards, beside them',
    from: [-60, 70],
    to: [90, 30],
    cleared: [[], [0, 1, 2]],
  },
  { what: 'an edge, by a slip', from: [-60, 38], to: [-60, 42], cleared: [[], [0]] },
  { what: 'letters', from: [30, -10], to: [100, -10], cleared: [[0, 1], []] },
])('selects what is dragged over: $what', async ({ from, to, cleared: expected }) => {
  const { mouse, cleared } = await openDrag()
  mouse('mousedown', from[0]!, from[1]!)
  mouse('mousemove', to[0]!, to[1]!)
  mouse('mouseup', to[0]!, to[1]!)
  mouse('mousemove', 90, 200)
  expect(cleared()).toEqual(expected)
})

it.each([
  { what: 'row numbers', from: [-60, 30], to: [-60, 70], written: ['款号', '7'] },
  { what: 'letters', from: [30, -10], to: [100, -10], written: ['7', 'A0'] },
])('is followed by a text where $what were pressed', async ({ from, to, written }) => {
  const { mouse, store } = await openDrag()
  mouse('mousedown', from[0]!, from[1]!)
  mouse('mousemove', to[0]!, to[1]!)
  mouse('mouseup', to[0]!, to[1]!)
  await userEvent.keyboard('7{Enter}')
  expect([store.columns[0]?.name, store.rows[0]?.cells[0]]).toEqual(written)
})

it('scrolls on while row numbers are dragged to the lower edge', async () => {
  const { body, mouse, cleared } = await openDrag()
  const edge = body().clientHeight - 2
  mouse('mousedown', -60, 30)
  mouse('mousemove', -60, edge)
  await expect.poll(() => body().scrollTop).toBeGreaterThan(400)
  mouse('mouseup', -60, edge)
  const rowsAbove = Math.floor((body().scrollTop + edge) / 20)
  expect(cleared()).toEqual([[], Array.from({ length: rowsAbove }, (_, row) => row)])
})
