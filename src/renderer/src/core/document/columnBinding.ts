import { brand } from '@brands/registry'
import type { ColumnRef, ElementSource, LabelElement, SheetColumn } from './records'

/** "byKey": the header was gone, its letter was still there. "byColumn": the letter is the rule. */
export type BindingStatus = 'byName' | 'byKey' | 'byColumn' | 'lost'

export interface ColumnBinding {
  /** -1 when lost. */
  index: number
  status: BindingStatus
}

export interface BindingResolution {
  status: BindingStatus
  resolvedColumnKey: string | null
  /** The key that the resolution wrote into the source. */
  updatedColumnKey: string | null
}

export interface ElementResolution {
  readonly element: LabelElement
  readonly result: BindingResolution
}

export interface BindingReport<Result extends ElementResolution = ElementResolution> {
  results: readonly Result[]
  byNameElementIds: string[]
  byKeyElementIds: string[]
  byColumnElementIds: string[]
  lostElementIds: string[]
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
  if (index === -1) return { index, status: 'lost' }
  return { index, status: brand.features.bindsByColumnLetter ? 'byColumn' : 'byKey' }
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
    default:
      return []
  }
}

/** For a source that reads no column. */
export const NOTHING_BOUND: BindingResolution = {
  status: 'byName',
  resolvedColumnKey: null,
  updatedColumnKey: null,
}

/** Binds the source to the present key of a column found by name: pass a copy to keep it. */
export function resolveBinding(
  source: ElementSource,
  columns: readonly SheetColumn[],
): BindingResolution {
  return source.mode === 'column' ? resolveColumn(source, columns) : NOTHING_BOUND
}

/** Also for the columns of other modes and of a concatenation's parts. */
export function resolveColumn(
  binding: ColumnRef,
  columns: readonly SheetColumn[],
): BindingResolution {
  const { index, status } = findColumnBinding(columns, binding)
  const column = columns[index]
  if (!column) return { status: 'lost', resolvedColumnKey: null, updatedColumnKey: null }

  const moved = status === 'byName' && column.key !== binding.columnKey
  if (moved) binding.columnKey = column.key
  return { status, resolvedColumnKey: column.key, updatedColumnKey: moved ? column.key : null }
}

export function resolveAll(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): BindingReport {
  return reportOf(
    elements.map((element) => ({ element, result: resolveBinding(element.source, columns) })),
  )
}

export function reportOf<Result extends ElementResolution>(
  results: readonly Result[],
): BindingReport<Result> {
  const idsWith = (status: BindingStatus) =>
    results.filter(({ result }) => result.status === status).map(({ element }) => element.id)
  return {
    results,
    byNameElementIds: idsWith('byName'),
    byKeyElementIds: idsWith('byKey'),
    byColumnElementIds: idsWith('byColumn'),
    lostElementIds: idsWith('lost'),
  }
}
