/*
 * Pins how clipboard text is split into cells and joined again, first in each direction alone and
 * then as a round trip. Reading has to be lenient about foreign text, while writing has to quote
 * whatever reading would otherwise change.
 */
import { describe, expect, it } from 'vitest'
import { fromTSV, toTSV } from './clipboardText'

describe('fromTSV', () => {
  it.each([
    { name: 'nothing', text: '', rows: [] },
    {
      name: 'both line breaks, none at the end',
      text: 'a\tb\r\nc\nd\n',
      rows: [['a', 'b'], ['c'], ['d']],
    },
    { name: 'blank lines between rows only', text: 'a\n\nb\n\n\r\n', rows: [['a'], [''], ['b']] },
    {
      name: 'a row of empty cells',
      text: 'a\tb\n\t\n',
      rows: [
        ['a', 'b'],
        ['', ''],
      ],
    },
    { name: 'a quoted empty cell at the end', text: 'a\r\n""', rows: [['a'], ['']] },
    { name: 'quoted cells', text: '"1\n""2"""\t"x\ty"\r\nz', rows: [['1\n"2"', 'x\ty'], ['z']] },
    {
      name: 'quotes that belong to the text',
      text: '5" tag\t"A" B\t"open',
      rows: [['5" tag', '"A" B', '"open']],
    },
    { name: 'a carriage return within a line', text: 'a\rb\tc\r\n', rows: [['a\rb', 'c']] },
  ])('reads $name', ({ text, rows }) => {
    expect(fromTSV(text)).toEqual(rows)
  })
})

it('reads a block as LibreOffice Calc copies it, with its own blanks for tabs and line breaks', () => {
  // Here 红 "大" arrives unquoted. Its quotes stay, because only a quote at the very start of a cell
  // can open a quoted one.
  const text = '款号\t颜色\t备注\n007\t红 "大"\t两 行\nA-2\t\ta b\n\t 12 \t1,000\n'
  expect(fromTSV(text)).toEqual([
    ['款号', '颜色', '备注'],
    ['007', '红 "大"', '两 行'],
    ['A-2', '', 'a b'],
    ['', ' 12 ', '1,000'],
  ])
})

describe('toTSV', () => {
  it('quotes only what would not be read back', () => {
    const rows = [
      ['plain', ' 007 ', 'say "5"'],
      ['two\r\nlines', 'a\tb', ''],
    ]
    // The last cell is empty but not alone in its row, so it needs no quotes; the tab before it
    // already proves that it exists.
    expect(toTSV(rows)).toBe('plain\t 007 \t"say ""5"""\r\n"two\r\nlines"\t"a\tb"\t')
  })

  it.each([
    {
      name: 'quotes, line breaks and tabs',
      rows: [
        ['"', '""'],
        ['"a"\tb', '\n'],
        ['\r', '\t"\r\n'],
      ],
    },
    { name: 'a column with gaps', rows: [['a'], [''], ['b'], ['']] },
  ])('is read back unchanged: $name', ({ rows }) => {
    // In the column with gaps, the final empty row survives only because it is written as a pair
    // of quotes.
    expect(fromTSV(toTSV(rows))).toEqual(rows)
  })
})
