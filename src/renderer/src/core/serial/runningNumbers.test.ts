/*
 * Checks that each running number in a joined text carries the text around it, so equal numbers
 * between different texts stay apart. The table gives the parts of one concat source and the
 * prefix, suffix and row indexes expected for each number found.
 */
import { expect, it } from 'vitest'
import type { ConcatPart, ElementSource } from '../document/records'
import { newElement } from '../templates/newElement'
import { readRunningNumbers, runningNumbersOf } from './runningNumbers'

/**
 * The column named here is not read as a cell: cases without a column part expect no row indexes.
 */
const BOUND = { prefix: '', suffix: '', emptyBehavior: 'hide', columnKey: 'A', columnName: '款号' }
const variable = (mode: string, more: object) =>
  ({ kind: 'variable', source: { ...BOUND, mode, ...more } }) as ConcatPart
const NUMBER = variable('serial', { start: 1, step: 1, padLength: 3, increment: 'piece' })
const DATE = variable('date', { format: 'YYYYMMDD', offsetDays: 0 })
const STYLE = { kind: 'column', columnKey: 'A', columnName: '款号' } as const
const counted = { start: 1, step: 1, increment: 'piece' }

// Two numbers see each other at their first place, so with three digits the first gets the suffix
// "001." and the second the prefix "L-001". An offset of 1e9 days yields no date, which leaves an
// empty text.
it.each([
  { name: 'a text', parts: [{ kind: 'text', value: '-' }, NUMBER], texts: [['L--', '.']] },
  { name: 'the date', parts: [DATE, NUMBER], texts: [['L-20260305', '.']] },
  {
    name: 'what cannot be printed',
    parts: [variable('date', { offsetDays: 1e9 }), NUMBER],
    texts: [['L-', '.']],
  },
  {
    name: 'a cell',
    parts: [NUMBER, STYLE],
    texts: [
      ['L-', 'S1.', [0, 2]],
      ['L-', 'S2.', [1]],
    ],
  },
  {
    name: 'another number',
    parts: [NUMBER, NUMBER],
    texts: [
      ['L-', '001.'],
      ['L-001', '.'],
    ],
  },
] as { name: string; parts: ConcatPart[]; texts: [string, string, number[]?][] }[])(
  'a running number is told from others by $name beside it',
  ({ parts, texts }) => {
    const lot = newElement('text', { x: 0, y: 0 }, {}, [])
    lot.source = { ...BOUND, mode: 'concat', prefix: 'L-', suffix: '.', parts } as ElementSource
    const columns = [{ key: 'A', name: '款号', width: 80, isBlank: false }]
    const rows = ['S1', 'S2', 'S1'].map((style) => ({ cells: [style] }))
    const found = runningNumbersOf({ elements: [lot], columns, rows }, { today: '2026-03-05' })
    const numbers = texts.map(([prefix, suffix, rowIndexes]) => ({
      ...counted,
      prefix,
      suffix,
      ...(rowIndexes && { rowIndexes }),
    }))
    expect(found).toEqual(numbers)
    // A row index of -1 drops that entry alone.
    expect(readRunningNumbers([...found, { ...found[0], rowIndexes: [-1] }])).toEqual(numbers)
  },
)
