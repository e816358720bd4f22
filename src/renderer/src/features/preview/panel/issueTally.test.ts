/*
 * Feeds createIssueTally one record at a time and out of order, without barcode issues, then
 * checks the listed lines, the totals and how often the records were read.
 */
import { expect, it } from 'vitest'
import type { PieceIssueRecord } from '@/stores/print/previewState'
import { createIssueTally } from './issueTally'

it('reads each record once, and keeps the first lines in order however they come', () => {
  let reads = 0
  const records = new Map<number, PieceIssueRecord>()
  const tally = createIssueTally(records, [], [])
  // The user has jumped ahead, so these pages are drawn before the background pass gets there.
  const order = [500, 501, ...Array(400).keys()]
  const summaries = order.map((pieceIndex) => {
    records.set(pieceIndex, {
      pieceIndex,
      pageIndex: pieceIndex,
      rowId: 'row',
      rowNumber: 2,
      get issues() {
        reads += 1
        return [{ kind: 'text-truncated' as const, elementId: 'e', elementName: '', detail: '' }]
      },
    })
    return tally(records.size)
  })
  const firstPieces = (at: number) => summaries.at(at)?.entries.map(({ pieceIndex }) => pieceIndex)
  expect(firstPieces(2)).toEqual([0, 500, 501])
  expect(firstPieces(-1)).toEqual([...Array(50).keys()])
  // Two early pages and 400 from the background pass make 402 records of one line each. The list
  // stops at 50 lines, so 402 - 50 = 352 are hidden, and 402 reads mean one for each record.
  expect([reads, summaries.at(-1)]).toMatchObject([402, { pieceCount: 402, hiddenCount: 352 }])
})
