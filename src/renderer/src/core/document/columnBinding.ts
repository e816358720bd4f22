import { brand } from '@brands/registry'
import type { ColumnRef, ElementSource, LabelElement, LabelLayout, SheetColumn } from './records'

/** This brand's sheets keep their columns in place and change the headers. */
export const usesColumnKeysOnly = brand.id === 'norlune'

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

export interface BindingReport {
  results: { element: LabelElement; result: BindingResolution }[]
  byNameElementIds: string[]
  byKeyElementIds: string[]
  byColumnElementIds: string[]
  lostElementIds: string[]
}

/** A label that was never filled has one gap for both directions. */
type ComparedLabel = Omit<LabelLayout, 'rowGap'> & Partial<Pick<LabelLayout, 'rowGap'>>

export interface LabelComparison<Label extends ComparedLabel = LabelLayout> {
  matches: boolean
  current: Label
  imported: Label
}

export function findColumnBinding(
  columns: readonly SheetColumn[],
  binding: ColumnRef,
): ColumnBinding {
  if (!usesColumnKeysOnly) {
    const index = findColumnIndexByName(columns, binding)
    if (index !== -1) return { index, status: 'byName' }
  }
  const index = columns.findIndex((column) => column.key === binding.columnKey)
  if (index === -1) return { index, status: 'lost' }
  return { index, status: usesColumnKeysOnly ? 'byColumn' : 'byKey' }
}

function findColumnIndexByName(columns: readonly SheetColumn[], binding: ColumnRef): number {
  const name = binding.columnName.trim()
  return columns.findIndex(
    (column) =>
      column.name.trim() === name &&
      // Unnamed columns are many: only the key tells them apart.
      (name !== '' || column.key === binding.columnKey),
  )
}

/** Binds the source to the present key of a column found by name: pass a copy to keep it. */
export function resolveBinding(
  source: ElementSource,
  columns: readonly SheetColumn[],
): BindingResolution {
  if (source.mode !== 'column') {
    return { status: 'byName', resolvedColumnKey: null, updatedColumnKey: null }
  }
  const { index, status } = findColumnBinding(columns, source)
  const column = columns[index]
  if (!column) return { status: 'lost', resolvedColumnKey: null, updatedColumnKey: null }

  const moved = status === 'byName' && column.key !== source.columnKey
  if (moved) source.columnKey = column.key
  return { status, resolvedColumnKey: column.key, updatedColumnKey: moved ? column.key : null }
}

export function resolveAll(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): BindingReport {
  const results = elements.map((element) => ({
    element,
    result: resolveBinding(element.source, columns),
  }))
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

const COMPARED_FIELDS = [
  'width',
  'height',
  'unit',
  'cols',
  'rows',
  'gap',
  'marginTop',
  'marginLeft',
  'orientation',
  'safeMargin',
] as const

export function compareTemplateLabels<C extends ComparedLabel, I extends ComparedLabel>(
  current: C,
  imported: I,
): LabelComparison<C | I> {
  const matches =
    COMPARED_FIELDS.every((field) => current[field] === imported[field]) &&
    rowGapOf(current) === rowGapOf(imported)
  return { matches, current, imported }
}

function rowGapOf(label: ComparedLabel): number {
  return label.rowGap ?? label.gap
}
