import { isRecord } from '../document/jsonRecord'
import type { ColumnRef } from '../document/records'

/** An element's source or a part of a concatenation: whatever names a sheet column by its key. */
export interface ColumnKeyHolder {
  columnKey: string
  columnName?: unknown
}

/** From an element's source: a number steps into that part, "source" into a variable part's own. */
export type HolderPath = readonly (number | 'source')[]

function isColumnKeyHolder(value: unknown): value is ColumnKeyHolder {
  return isRecord(value) && typeof value.columnKey === 'string'
}

export function bindingOf({ columnKey, columnName }: ColumnKeyHolder): ColumnRef {
  return { columnKey, columnName: typeof columnName === 'string' ? columnName : '' }
}

export function columnKeyHolderAt(source: unknown, path: HolderPath): ColumnKeyHolder | null {
  let place = source
  for (const step of path) {
    if (!isRecord(place)) return null
    place = step === 'source' ? place.source : partsOf(place)[step]
  }
  return isColumnKeyHolder(place) ? place : null
}

/** A holder with an empty key is bound to no column. */
export function walkColumnKeys(
  source: unknown,
  path: HolderPath,
  visit: (holder: ColumnKeyHolder, path: HolderPath) => void,
): void {
  if (isColumnKeyHolder(source)) visit(source, path)
  partsOf(source).forEach((part, index) => {
    if (!isRecord(part)) return
    if (part.kind === 'column' && isColumnKeyHolder(part)) visit(part, [...path, index])
    if (part.kind === 'variable') walkColumnKeys(part.source, [...path, index, 'source'], visit)
  })
}

function partsOf(source: unknown): unknown[] {
  return isRecord(source) && Array.isArray(source.parts) ? source.parts : []
}
