import { compareDecimals, decimalValue, type ParsedDecimal } from './decimals'
import { cellText, type RowCells } from './rowCells'

interface SortEntry<Row, Key> {
  readonly row: Row
  readonly key: Key
}

const textCollator = new Intl.Collator('zh-CN', { sensitivity: 'variant', numeric: false })

/** One cell that is no number makes the whole column text. Blank cells come last both ways. */
export function sortRowsByColumn<Row extends RowCells>(
  rows: readonly Row[],
  colIndex: number,
  direction: 'asc' | 'desc',
): Row[] {
  if (!Number.isInteger(colIndex) || colIndex < 0) {
    throw new RangeError('排序列下标必须是非负整数')
  }
  const entries = rows.map((row) => ({ row, key: cellText(row, colIndex) }))
  const filled = entries.filter(({ key }) => !isBlank(key))
  const blank = entries.filter(({ key }) => isBlank(key))
  const numbers = asNumbers(filled)
  const sorted = numbers
    ? sortEntries(numbers, compareDecimals, direction)
    : sortEntries(filled, textCollator.compare, direction)
  return [...sorted, ...blank].map(({ row }) => row)
}

function isBlank(text: string): boolean {
  return text.trim() === ''
}

/** Null when one of the texts is no number. */
function asNumbers<Row>(
  entries: readonly SortEntry<Row, string>[],
): SortEntry<Row, ParsedDecimal>[] | null {
  const numbers: SortEntry<Row, ParsedDecimal>[] = []
  for (const { row, key } of entries) {
    const value = decimalValue(key)
    if (!value) return null
    numbers.push({ row, key: value })
  }
  return numbers
}

/** Equal keys keep their order in both directions. */
function sortEntries<Row, Key>(
  entries: readonly SortEntry<Row, Key>[],
  compare: (a: Key, b: Key) => number,
  direction: 'asc' | 'desc',
): SortEntry<Row, Key>[] {
  const factor = direction === 'asc' ? 1 : -1
  return entries.toSorted((a, b) => factor * compare(a.key, b.key))
}
