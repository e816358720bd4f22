import { describe, expect, it } from 'vitest'
import {
  buildColumnLayout,
  buildRowLayout,
  getResizeHandleAt,
  getRevealScrollLeft,
  getRevealScrollTop,
  hitTest,
} from '.'

const threeColumns = [{ width: 100 }, { width: 100 }, { width: 100 }]
const free = buildColumnLayout(threeColumns, 300)
const frozen = buildColumnLayout([...threeColumns, ...threeColumns], 400, 2)
const rows = buildRowLayout(10, 100, true)

describe('hitTest', () => {
  it.each([
    { name: 'an edge belongs to the right', x: 100, y: 0, hit: [0, 1, false, false] },
    { name: 'a point left of it to the left', x: 99, y: 20, hit: [1, 0, false, false] },
    { name: 'blank cells', x: 310, y: 225, hit: [11, 3, true, true] },
  ])('$name', ({ x, y, hit }) => {
    const found = hitTest(x, y, 0, 0, free, rows)
    expect(found && Object.values(found)).toEqual(hit)
  })

  it('scrolls only what is not frozen', () => {
    expect(hitTest(150, 10, 60, 130, frozen, rows)).toMatchObject({ rowIndex: 0, colIndex: 1 })
    expect(hitTest(250, 20, 60, 130, frozen, rows)).toMatchObject({ rowIndex: 4, colIndex: 3 })
  })

  it.each([
    [-1, 5],
    [NaN, 5],
    [5, 9999],
    [9999, 5],
  ])('nothing lies at %d, %d', (x, y) => {
    expect(hitTest(x, y, 0, 0, free, rows)).toBeNull()
  })
})

describe('getResizeHandleAt', () => {
  it.each([
    { name: 'left of an edge', x: 96, column: 0 },
    { name: 'right of an edge', x: 104, column: 0 },
    { name: 'out of reach', x: 105, column: null },
    { name: 'the left edge of the sheet', x: 1, column: null },
    { name: 'the last edge', x: 303, column: 2 },
    { name: 'blank columns', x: 365, column: null },
  ])('$name', ({ x, column }) => {
    expect(getResizeHandleAt(x, 0, free)).toBe(column)
  })

  it.each([
    { name: 'the last frozen column from its right', x: 203, scrollLeft: 50, column: 1 },
    { name: 'a frozen column despite the scroll', x: 98, scrollLeft: 50, column: 0 },
    { name: 'the frozen column before a scrolled one', x: 204, scrollLeft: 95, column: 1 },
    { name: 'no edge inside a frozen column', x: 150, scrollLeft: 150, column: null },
    { name: 'a scrolled edge', x: 252, scrollLeft: 50, column: 2 },
    { name: 'a scrolled edge beside the frozen ones', x: 205, scrollLeft: 96, column: 2 },
  ])('grabs $name', ({ x, scrollLeft, column }) => {
    expect(getResizeHandleAt(x, scrollLeft, frozen)).toBe(column)
  })

  it('finds nothing in a sheet without columns', () => {
    expect(getResizeHandleAt(65, 0, buildColumnLayout([], 500))).toBeNull()
  })
})

describe('revealing a cell', () => {
  it.each([
    { name: 'frozen', column: 1, scrollLeft: 150, result: 150 },
    { name: 'under the frozen part', column: 2, scrollLeft: 150, result: 0 },
    { name: 'past the right edge', column: 4, scrollLeft: 0, result: 180 },
    { name: 'in view', column: 3, scrollLeft: 100, result: 100 },
  ])('column: $name', ({ column, scrollLeft, result }) => {
    expect(getRevealScrollLeft(frozen, column, scrollLeft, 320)).toBe(result)
  })

  it.each([
    { name: 'frozen', row: 0, scrollTop: 60, result: 60 },
    { name: 'under the names row', row: 2, scrollTop: 60, result: 20 },
    { name: 'below the view', row: 8, scrollTop: 0, result: 80 },
    { name: 'in view', row: 4, scrollTop: 20, result: 20 },
    { name: 'in view, wanted on top', row: 4, scrollTop: 20, alignment: 'top', result: 60 },
  ] as const)('row: $name', ({ row, scrollTop, result, ...options }) => {
    const alignment = 'alignment' in options ? options.alignment : undefined
    expect(getRevealScrollTop(rows, row, scrollTop, 100, alignment)).toBe(result)
  })
})
