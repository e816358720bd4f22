/*
 * Checks how `paginate` turns quantities into pieces and cuts these into pages and batches.
 * `quantities` builds rows whose second cell is the quantity, and the cases spread layout or batch
 * settings over that input. Pages and batches are compared by their ends alone.
 */
import { describe, expect, it } from 'vitest'
import { paginate, type PaginateInput } from './pagination'

function quantities(...cells: string[]): PaginateInput {
  const rows = cells.map((cell, index) => ({ id: `r${index}`, cells: ['款号', cell] }))
  return { rows, qtyColumnIndex: 1, multiplier: 1 }
}

it('expands rows into pieces in sheet order and tells which rows print nothing', () => {
  // `r5` keeps its place in the sheet as `rowIndex` 5, though four rows before it print nothing.
  // An empty or negative quantity is skipped; `abc` and `0.5` are abnormal. Without a layout a
  // page holds one piece.
  const result = paginate(quantities('2', '', 'abc', '0.5', '-2', '1'))
  expect(result).toEqual({
    pieces: [
      { rowId: 'r0', rowIndex: 0, indexInRow: 0 },
      { rowId: 'r0', rowIndex: 0, indexInRow: 1 },
      { rowId: 'r5', rowIndex: 5, indexInRow: 0 },
    ],
    pages: [
      { startIndex: 0, endIndexExclusive: 1 },
      { startIndex: 1, endIndexExclusive: 2 },
      { startIndex: 2, endIndexExclusive: 3 },
    ],
    batches: [{ startIndex: 0, endIndexExclusive: 3 }],
    totalPieces: 3,
    totalPages: 3,
    totalBatches: 1,
    skippedRowIds: ['r1', 'r4'],
    abnormalRowIds: ['r2', 'r3'],
  })
})

describe('pages and batches', () => {
  // 25.7 columns are cut to 25 and 0 rows count as 1, so 60 pieces end their pages at 25, 50 and
  // 60.
  it.each([
    { layout: { cols: 3, rowsPerPage: 2 }, pageEnds: [6, 12, 18, 24, 30, 36, 42, 48, 54, 60] },
    { layout: { cols: 25.7, rowsPerPage: 0 }, pageEnds: [25, 50, 60] },
  ])('of $layout', ({ layout, pageEnds }) => {
    const { pages } = paginate({ ...quantities('60'), ...layout })
    expect(pages.map(({ endIndexExclusive }) => endIndexExclusive)).toEqual(pageEnds)
  })

  // Batch sizes are rounded up to whole pages: with 3 × 2 labels the configured size becomes 54,
  // nine pages. `NaN` counts as 1, which 30 columns raise to 30.
  it.each([
    { name: 'holds whole pages', change: { cols: 3, rowsPerPage: 2 }, batchEnds: [54, 60] },
    { name: 'follows the wish', change: { batchSize: 20 }, batchEnds: [20, 40, 60] },
    { name: 'holds at least one page', change: { cols: 30, batchSize: NaN }, batchEnds: [30, 60] },
  ])('a batch $name', ({ change, batchEnds }) => {
    const { batches } = paginate({ ...quantities('60'), ...change })
    expect(batches.map(({ endIndexExclusive }) => endIndexExclusive)).toEqual(batchEnds)
  })
})

it('refuses a column of article numbers before it expands them', () => {
  expect(() => paginate(quantities('6901234567892', '3'))).toThrow(
    expect.objectContaining({
      name: 'TooManyPiecesError',
      message: expect.stringContaining('这次合计 6901234567895 张'),
    }),
  )
})
