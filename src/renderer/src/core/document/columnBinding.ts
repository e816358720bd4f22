import { brand } from '@brands/registry'
import type { ColumnRef, ElementSource, LabelElement, SheetColumn } from './records'

/**
 * "byKey": only the letter is left, and another header stands there. "byColumn": the letter is the
 * rule, and no header speaks against it.
 */
export type BindingStatus = 'byName' | 'byKey' | 'byColumn' | 'lost'

interface ColumnBinding {
  /** -1 when lost. */
  index: number
  status: BindingStatus
}

export function findColumnBinding(
  columns: readonly SheetColumn[],
  binding: ColumnRef,
): ColumnBinding {
  if (!brand.features.bindsByColumnLetter) {
    const index = findColumnIndexByName(columns, binding)
    if (index !== -1) return { index, status: 'byName' }
  }
  const index = columns.findIndex((column) => column.key === binding.columnKey)
  const header = columns[index]?.name.trim()
  if (header === undefined) return { index, status: 'lost' }
  const name = binding.columnName.trim()
  const isExpected = header === '' || name === '' || header === name
  return {
    index,
    status: brand.features.bindsByColumnLetter && isExpected ? 'byColumn' : 'byKey',
  }
}

/** -1 when no column has the name. */
export function findColumnIndexByName(
  columns: readonly Pick<SheetColumn, 'key' | 'name'>[],
  { columnKey, columnName }: ColumnRef,
): number {
  const name = columnName.trim()
  const isNamed = (column: { name: string }) => column.name.trim() === name
  // Of several columns with one name, the user chose the one with the key.
  const chosen = columns.findIndex((column) => isNamed(column) && column.key === columnKey)
  // Unnamed columns are many: only the key tells them apart.
  return chosen !== -1 || name === '' ? chosen : columns.findIndex(isNamed)
}

/** What the present mode reads: a source keeps the columns of its former modes. */
export function columnsRead(source: ElementSource): ColumnRef[] {
  switch (source.mode) {
    case 'column':
    case 'lookup':
    case 'price':
      return [source]
    case 'concat':
      return source.parts.flatMap((part) => {
        if (part.kind === 'variable') return columnsRead(part.source)
        return part.kind === 'column' ? [part] : []
      })
    case 'static':
    case 'serial':
    case 'date':
    case 'batch':
      return []
    default:
      // An element of a kind that only newer versions know may have such a source.
      source satisfies never
      return []
  }
}

/** The positions of the columns that these elements read, each once. */
export function positionsRead(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): number[] {
  const read = elements.flatMap(({ source }) => columnsRead(source))
  const positions = read.map((column) => findColumnBinding(columns, column).index)
  return [...new Set(positions)].filter((position) => position !== -1)
}

/** To compare designs as JSON: bindings follow the columns and each table that is imported. */
export function withoutBindings(field: string, value: unknown): unknown {
  return field === 'columnKey' || field === 'columnName' ? undefined : value
}
