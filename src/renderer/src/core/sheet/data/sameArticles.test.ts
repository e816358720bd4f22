/*
 * Each case builds a table before and a table now from short lines and asks sameArticles which
 * earlier row each row of now continues. The answer is written as a string with one character per
 * row of now: the id of the row found before, or "-" for a new article. Rows before always have
 * the ids a, b, c, so a letter also tells the position.
 */
import { expect, it } from 'vitest'
import { sameArticles } from './sameArticles'

/** Names, codes, quantities: "羽绒服 1001 4". Their ids are letters from a on, or those given. */
function table(lines: readonly string[], ids = 'abcdefgh') {
  // Ids go by place unless others are given, so a row that moved carries the id of whatever stood
  // there before. Column D gets no cell here and reads as blank.
  const rows = lines.map((line, index) => ({ id: ids.charAt(index), cells: line.split(' ') }))
  const columns = ['A', 'B', 'C', 'D'].map((key) => ({ key }))
  return { columns, rows, printConfig: { qtyColumnKey: 'C', barcodeColumnKey: 'B' } }
}

const ORDER = ['羽绒服 1001 4', '衬衫 1002 40', '长裤 1003 7']

// Without `before` the earlier table is ORDER. "ca" means that the first row now was the third
// before, and the second was the first.
it.each<{ name: string; before?: string[]; now: string[]; ids?: string; found: string }>([
  {
    name: 'an article on top of a table that was brought in anew',
    now: ['帽子 1009 5', ...ORDER],
    found: '-abc',
  },
  {
    name: 'other quantities, in another order',
    now: ['长裤 1003 8', '羽绒服 1001 5'],
    found: 'ca',
  },
  {
    name: 'a corrected name',
    now: ['帽子 1009 5', '羽绒马甲 1001 4', '衬衫 1002 40'],
    found: '-ab',
  },
  {
    name: 'a code that was typed over, by its id',
    now: ['羽绒服 1011 4', '衬衫 1002 40', '长裤 1003 7'],
    found: 'abc',
  },
  {
    name: 'an article in the place of one that has moved',
    now: ['帽子 1009 5', '羽绒服 1001 4'],
    found: '-a',
  },
  {
    name: 'rows that are alike, by their quantities and then in their order',
    before: ['衬衫 1002 5', '衬衫 1002 3', '衬衫 1002 3'],
    now: ['衬衫 1002 3', '衬衫 1002 9', '衬衫 1002 5', '衬衫 1002 3'],
    ids: 'xxxx',
    found: 'b-ac',
  },
  {
    name: 'colours of one code, one of them corrected',
    before: ['红 1002 5', '蓝 1002 3', '绿 1002 2'],
    now: ['红 1002 5', '藏青 1002 3', '绿 1002 2'],
    ids: 'xyz',
    found: 'abc',
  },
  {
    name: 'colours of one code, one corrected and one more: only ids tell which is which',
    before: ['红 1002 5', '蓝 1002 3'],
    now: ['黑 1002 1', '红 1002 5', '藏青 1002 3'],
    ids: 'xab',
    found: '-ab',
  },
  {
    name: 'the same, where ids do not tell either',
    before: ['红 1002 5', '蓝 1002 3'],
    now: ['黑 1002 1', '红 1002 5', '藏青 1002 3'],
    ids: 'xyz',
    found: '-a-',
  },
  {
    name: 'no article where another was typed over it',
    now: ['帽子 1009 4', '衬衫 1002 40', '长裤 1003 7'],
    found: '-bc',
  },
])('finds $name', ({ before = ORDER, now, ids, found }) => {
  const tables = [table(before), table(now, ids)] as const
  // Each column now stands where it stood before. Position 2 holds the quantities, so only names
  // and codes are compared as texts.
  const positions = sameArticles(...tables, [0, 1, 2])
  const named = positions.map((position) =>
    position === null ? '-' : tables[0].rows[position]!.id,
  )
  expect(named.join('')).toBe(found)
})

it('compares what both tables have, wherever it stands', () => {
  const printConfig = { qtyColumnKey: 'A', barcodeColumnKey: 'D' }
  const now = { ...table(['4 M 羽绒服 1001', '40 L 衬衫 1002'], 'xy'), printConfig }
  // By column now: the quantity was at 2, the size is new, the name was at 0 and the code at 1.
  expect(sameArticles(table(ORDER), now, [2, null, 0, 1])).toEqual([0, 1])
  // A quantity alone is no article.
  const withoutCodes = { ...now, printConfig: { ...printConfig, barcodeColumnKey: null } }
  // The quantities 4 and 40 do occur in both tables, but with no other shared column and no
  // barcode there is no clue to start from.
  expect(sameArticles(table(ORDER), withoutCodes, [2, null, null, null])).toEqual([null, null])
})
