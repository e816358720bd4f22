import { describe, expect, it } from 'vitest'
import {
  buildColumnLayout,
  buildRowLayout,
  findColumnIndexAt,
  getColumnOffset,
  getColumnWidth,
  getVisibleRange,
  headerFitWidth,
  HEADER_FILTER_ALLOWANCE,
} from '.'

const columns = (...widths: number[]) => widths.map((width) => ({ width }))

describe('layouts', () => {
  it('fills the grid with blank columns and draws stored widths within bounds', () => {
    expect(buildColumnLayout(columns(65, 65, 65), 1000, 2)).toEqual({
      offsets: [0, 65, 130, 195],
      totalDataWidth: 195,
      blankColCount: 12,
      blankColWidth: 65,
      totalWidth: 975,
      dataColCount: 3,
      totalColCount: 15,
      frozenColCount: 2,
      frozenWidth: 130,
    })
    const odd = buildColumnLayout(columns(10, 1000, NaN), 100, 9)
    expect([odd.offsets, odd.blankColCount, odd.frozenColCount]).toEqual([[0, 30, 630, 695], 1, 3])
  })

  it.each([
    { rows: 0, height: 100, shows: { blankRowCount: 4, totalRowCount: 5, totalHeight: 100 } },
    { rows: 50, height: 100, shows: { blankRowCount: 1, totalRowCount: 52, totalHeight: 1040 } },
  ])('shows $rows data rows in $height px', ({ rows, height, shows }) => {
    expect(buildRowLayout(rows, height)).toMatchObject(shows)
  })

  it.each([
    { x: -5, column: 0 },
    { x: 64.9, column: 0 },
    { x: 65, column: 1 },
    { x: 194, column: 2 },
    { x: 195, column: 3 },
    { x: 260, column: 4 },
    { x: 99999, column: 14 },
  ])('finds column $column at $x px', ({ x, column }) => {
    expect(findColumnIndexAt(buildColumnLayout(columns(65, 65, 65), 1000), x)).toBe(column)
  })

  it('places blank columns after the data', () => {
    const layout = buildColumnLayout(columns(100, 80), 1000)
    const edges = [-1, 0, 1, 2, 4, 99].map((index) => [
      getColumnOffset(layout, index),
      getColumnWidth(layout, index),
    ])
    expect(edges.slice(0, 5)).toEqual([
      [0, 0],
      [0, 100],
      [100, 80],
      [180, 65],
      [310, 65],
    ])
    expect(edges[5]?.[1]).toBe(0)
  })
})

describe('getVisibleRange', () => {
  const wide = buildColumnLayout(columns(...Array<number>(20).fill(100)), 478, 2)
  const long = buildRowLayout(20_000, 200, true)

  it.each([
    { name: 'at the start leaves out what is frozen', at: [0, 0], rows: [1, 12], cols: [2, 5] },
    { name: 'in the middle', at: [1000, 500], rows: [48, 62], cols: [5, 10] },
    { name: 'past the end', at: [9e9, 9e9], rows: [19990, 20001], cols: [16, 20] },
    { name: 'before the first layout', at: [NaN, NaN], rows: [1, 12], cols: [2, 5] },
  ])('$name', ({ at: [top = 0, left = 0], rows, cols }) => {
    expect(getVisibleRange(top, left, 478, 200, wide, long)).toEqual({
      startRowIndex: rows[0],
      endRowIndex: rows[1],
      startColIndex: cols[0],
      endColIndex: cols[1],
      offsetY: (rows[0] ?? 0) * 20,
      offsetX: (cols[0] ?? 0) * 100,
    })
  })
})

it.each([
  [0, 65],
  [40.2, 72],
  [500, 400],
])('a header text of %d px needs %d px', (textWidth, width) => {
  expect(headerFitWidth(textWidth, HEADER_FILTER_ALLOWANCE)).toBe(width)
})
