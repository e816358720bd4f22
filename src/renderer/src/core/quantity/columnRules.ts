/*
 * Finds the quantity and the barcode column of a sheet by their header texts. Each search walks an
 * ordered rule list and gives the key of the first column that fits, or null when no rule finds
 * one.
 */
import type { SheetColumn } from '../document/records'

interface ColumnRule {
  readonly mode: 'exact' | 'contains'
  readonly value: string
  readonly ignoreCase: boolean
}

/** An import picks the columns by their headers; an earlier rule outranks an earlier column. */
const qtyColumnRules: readonly ColumnRule[] = [
  { mode: 'exact', value: '打印数量', ignoreCase: false },
  { mode: 'contains', value: '数量', ignoreCase: false },
]

const barcodeColumnRules: readonly ColumnRule[] = [
  { mode: 'contains', value: 'SKU', ignoreCase: true },
  { mode: 'contains', value: '条码', ignoreCase: false },
  { mode: 'contains', value: '编码', ignoreCase: false },
]

type NamedColumn = Pick<SheetColumn, 'key' | 'name'>

export function findQtyColumnKey(columns: readonly NamedColumn[]): string | null {
  return findColumnKey(columns, qtyColumnRules)
}

export function findBarcodeColumnKey(columns: readonly NamedColumn[]): string | null {
  return findColumnKey(columns, barcodeColumnRules)
}

/** The columns that printing uses, and how their headers find them. */
export const FIND_COLUMN = {
  qtyColumnKey: findQtyColumnKey,
  barcodeColumnKey: findBarcodeColumnKey,
} as const

export type ColumnChoice = keyof typeof FIND_COLUMN

/**
 * Tries a rule on all columns before the next rule. With 数量 in front of 打印数量, the second column
 * wins, since the exact rule comes first.
 */
function findColumnKey(
  columns: readonly NamedColumn[],
  rules: readonly ColumnRule[],
): string | null {
  for (const rule of rules) {
    const column = columns.find(({ name }) => matchesRule(name, rule))
    if (column) return column.key
  }
  return null
}

function matchesRule(columnName: string, { mode, value, ignoreCase }: ColumnRule): boolean {
  const fold = (text: string) => (ignoreCase ? text.toLowerCase() : text)
  // Only the header is trimmed, so a rule's value must have no blanks around it. Case is folded on
  // both sides.
  const name = fold(columnName.trim())
  return mode === 'exact' ? name === fold(value) : name.includes(fold(value))
}
