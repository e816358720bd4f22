/*
 * Follows piece and row positions from the settings of a job to its log and back into a reprint.
 * The first tables cover the arithmetic: a value from a place, the origins of rows, the rest of a
 * stopped row and the start of the next job. The later ones feed stored settings and logs with
 * damaged fields through their readers, which fall back or give null.
 */
import { describe, expect, it } from 'vitest'
import type { PrintConfig, PrintLog } from '../document/records'
import { nextSerialStart, rowOriginsFor } from './jobNumbering'
import { fixJobSerial, readJobSerial } from './jobSerial'
import { logRowOrigins, reprintSerialInput } from './logSerial'
import { originAfter, piecePosition } from './rowOrigin'
import { readSerialContinuation, serialInputForConfig } from './serialConfig'
import { serialValue } from './serialValue'

/**
 * Months count from zero, so this is 12 October, a minute before midnight in local time. West of
 * Greenwich the UTC day is already the 13th, so the expected 2026-10-12 holds there only if the
 * local day is taken.
 */
const NOW = new Date(2026, 9, 12, 23, 59)
const origin = (rowId: string, pieceStart: number, pieceSpan: number, rowIndex: number) => ({
  rowId,
  pieceStart,
  pieceSpan,
  rowIndex,
})
const rowsOf = (...ids: string[]) => ids.map((id) => ({ id }))

// Plain addition gives 0.30000000000000004 for 0.1 + 0.1 × 2; rounding to the one decimal of start
// and step gives 0.3. The step 1e-7 is written with an exponent and still has to count as seven
// decimals.
it.each([
  { start: 0.1, step: 0.1, numbers: [0.1, 0.2, 0.3, 0.4] },
  { start: 3, step: -1, numbers: [3, 2, 1, 0] },
  { start: -0.3, step: 0.15, numbers: [-0.3, -0.15, 0, 0.15] },
  { start: 1, step: 1e-7, numbers: [1, 1.0000001, 1.0000002, 1.0000003] },
])('counts from $start in steps of $step', ({ start, step, numbers }) => {
  expect(numbers.map((_number, index) => serialValue(start, step, index))).toEqual(numbers)
})

describe('the numbering of a job', () => {
  // Each bad field falls back by itself: -1, 1.5 and 2 ** 53 are no indexes, and 2026-3-5 lacks
  // its zeros. An empty batch text and an empty list of rows are kept as given, while one origin
  // without a span discards the whole list.
  it.each([
    { input: undefined, fixed: {} },
    {
      input: { pieceOffset: 10, rowOffset: 4, batchText: '' },
      fixed: { pieceOffset: 10, rowOffset: 4, batchText: '' },
    },
    { input: { pieceOffset: -1, rowOffset: 1.5, today: '2026-3-5', batchText: 5 }, fixed: {} },
    { input: { pieceOffset: 2 ** 53, rowOffset: '3' }, fixed: {} },
    { input: { today: '2020-01-02', rows: [] }, fixed: { today: '2020-01-02', rows: [] } },
    { input: { rows: [{ ...origin('a', 0, 1, 0), pieceSpan: undefined }] }, fixed: {} },
  ])('starts from $input', ({ input, fixed }) => {
    const fresh = { version: 1, today: '2026-10-12', pieceOffset: 0, rowOffset: 0 }
    expect(fixJobSerial(input, NOW)).toEqual({ ...fresh, ...fixed })
  })

  // With 2, 0 and 3 pieces from offset 10, a takes 10 and 11, b takes none and c starts at 12. The
  // row index still goes up by one for b.
  it('counts every row, but only the pieces that print', () => {
    const serial = { pieceOffset: 10, rowOffset: 4 }
    expect(rowOriginsFor(serial, rowsOf('a', 'b', 'c'), [2, 0, 3])).toEqual([
      origin('a', 10, 2, 4),
      origin('b', 12, 0, 5),
      origin('c', 12, 3, 6),
    ])
  })

  // Row b keeps the origin it is replayed with, span 1 included, although 5 pieces are asked for.
  // Those 5 still move the count on, so c starts at 2 + 5 = 7.
  it('repeats the numbers of replayed rows, the first of two entries', () => {
    const rows = [origin('b', 7, 1, 3), origin('b', 99, 9, 9)]
    const serial = { pieceOffset: 0, rowOffset: 0, rows }
    expect(rowOriginsFor(serial, rowsOf('a', 'b', 'c'), [2, 5, 1])).toEqual([
      origin('a', 0, 2, 0),
      origin('b', 7, 1, 3),
      origin('c', 7, 1, 2),
    ])
  })

  // In a span of 3, index 4 wraps to 4 % 3 = 1 and lands on 11. A span of 0 cannot wrap, so the
  // offset is simply added: 14.
  it.each([
    { span: 3, indexInRow: 4, pieceIndex: 11 },
    { span: 0, indexInRow: 4, pieceIndex: 14 },
  ])('puts piece $indexInRow of a row of $span at $pieceIndex', (example) => {
    const { span, indexInRow, pieceIndex } = example
    expect(piecePosition(origin('a', 10, span, 2), indexInRow)).toEqual({ pieceIndex, rowIndex: 2 })
  })

  // After 2 of 5 pieces, 3 remain from 12. With 3 pieces on a span of 2 the numbers have wrapped
  // once, so the rest starts at 11 with 1 left before the next wrap.
  it.each([
    { name: 'row that was stopped', span: 5, pieces: 2, rest: [12, 3] },
    { name: 'row with more labels than numbers', span: 2, pieces: 3, rest: [11, 1] },
    { name: 'row without a span', span: 0, pieces: 2, rest: [12, 0] },
  ])('numbers the rest of a $name', ({ span, pieces, rest }) => {
    const { pieceStart, pieceSpan } = originAfter(origin('a', 10, span, 0), pieces)
    expect([pieceStart, pieceSpan]).toEqual(rest)
  })

  // A row counts as used once one of its pieces was submitted: the third piece belongs to c, so
  // the next row index is 7. After 2 pieces only a is used, and the empty b is not skipped. NaN
  // counts as no pieces.
  it.each([
    { submitted: 5, next: { pieceIndex: 15, rowIndex: 7 } },
    { submitted: 3, next: { pieceIndex: 13, rowIndex: 7 } },
    { submitted: 2, next: { pieceIndex: 12, rowIndex: 5 } },
    { submitted: 0, next: { pieceIndex: 10, rowIndex: 4 } },
    { submitted: NaN, next: { pieceIndex: 10, rowIndex: 4 } },
  ])('goes on at $next after $submitted pieces', ({ submitted, next }) => {
    expect(nextSerialStart({ pieceOffset: 10, rowOffset: 4 }, [2, 0, 3], submitted)).toEqual(next)
  })
})

// Unlike the input of a new job, a stored record is refused as a whole for one bad field. Unknown
// fields are merely left out.
it.each([
  { version: '1' },
  { version: 2 },
  { today: '2026-1-1' },
  { pieceOffset: -1 },
  { batchText: 5 },
  { rows: [origin('', 0, 0, 0)] },
])('reads no numbering from a record with %j', (change) => {
  const sound = { version: 1, today: '2026-01-01', pieceOffset: 0, rowOffset: 0 }
  expect(readJobSerial({ ...sound, foreign: 1 })).toEqual(sound)
  expect(readJobSerial({ ...sound, ...change })).toBeNull()
})

describe('a print configuration', () => {
  const config = (own: object): PrintConfig => ({
    qtyColumnKey: null,
    barcodeColumnKey: null,
    barcodeFormat: 'CODE128',
    rangeMode: 'all',
    rangeStart: 2,
    rangeEnd: 2,
    multiplier: 1,
    ...own,
  })
  const serialContinuation = { enabled: true, nextPieceIndex: 5, nextRowIndex: 3 }

  // Only a true boolean enables the continuation, so 1 does not. A replay whose date and rows are
  // both unreadable still wins, and leaves no offsets behind.
  it.each([
    { own: {}, input: {} },
    { own: { serialContinuation }, input: { pieceOffset: 5, rowOffset: 3 } },
    { own: { serialContinuation: { ...serialContinuation, enabled: 1 } }, input: {} },
    {
      own: { serialContinuation, serialReplay: { today: 'x', rows: [{}] } },
      input: { rows: [] },
    },
  ])('with $own starts the next job from $input', ({ own, input }) => {
    expect(serialInputForConfig(config(own))).toEqual(input)
  })

  it('without a sound continuation has none', () => {
    const off = { enabled: false, nextPieceIndex: 0, nextRowIndex: 0 }
    expect(readSerialContinuation(config({ serialContinuation: [] }))).toEqual(off)
    expect(readSerialContinuation(config({ serialContinuation: { nextRowIndex: -1 } }))).toEqual(
      off,
    )
  })
})

describe('a logged job', () => {
  const log = (own: object): PrintLog => ({
    id: 'log',
    startedAt: NOW.toISOString(),
    finishedAt: '',
    status: 'completed',
    templateId: '',
    templateName: '',
    printerName: '',
    labelSize: '',
    rangeMode: 'all',
    rowIds: ['a', 'b', 'c'],
    plannedPieces: 0,
    submittedPieces: 0,
    qtyColumnKey: '',
    barcodeColumnKey: '',
    reprintOf: null,
    ...own,
  })
  const serial = { version: 1, today: '2020-01-02', batchText: '乙', pieceOffset: 10, rowOffset: 4 }

  // Quantities are cut to whole pieces, and -1 and the text '3' count as 0, so b and c both start
  // at 12. A list shorter than the rows gives no origins at all.
  it.each([
    { name: 'no quantities and no numbering', own: {}, origins: null },
    {
      name: 'quantities of odd forms',
      own: { serial, rowQuantities: [2.7, -1, '3'] },
      origins: [origin('a', 10, 2, 4), origin('b', 12, 0, 5), origin('c', 12, 0, 6)],
    },
    {
      name: 'too few quantities and some origins',
      own: { serial: { ...serial, rows: [origin('a', 0, 1, 0)] }, rowQuantities: [1] },
      origins: null,
    },
  ])('with $name has the origins $origins', ({ own, origins }) => {
    expect(logRowOrigins(log(own))).toEqual(origins)
  })

  // Rows come back in the order asked for, each with the origin it had in the full job, and an id
  // the log does not know is left out.
  it('is reprinted with its numbers, its date and its batch text', () => {
    const logged = log({ serial, rowQuantities: [2, 0, 3] })
    expect(reprintSerialInput(logged, ['c', 'gone', 'a'])).toEqual({
      today: '2020-01-02',
      batchText: '乙',
      rows: [origin('c', 12, 3, 6), origin('a', 10, 2, 4)],
    })
  })

  // The start is stored as a UTC text and has to be turned back into the local day.
  it('without a numbering is reprinted with the day of its start, when that is known', () => {
    expect(reprintSerialInput(log({}), ['a'])).toEqual({ today: '2026-10-12', rows: [] })
    expect(reprintSerialInput(log({ startedAt: '?' }), ['a'])).toEqual({ rows: [] })
  })
})
