import { columnsRead, findColumnBinding, type BindingStatus } from '../document/columnBinding'
import type { ColumnRef, LabelElement, SheetColumn } from '../document/records'
import { clone } from '../identifiers'

/** A binding that the user should look at: its column is gone, or was only found by its letter. */
export interface BindingIssue extends ColumnRef {
  readonly elementId: string
  readonly elementName: string
  readonly result: BindingResult
}

interface BindingResult {
  readonly status: BindingStatus
  /** Null when the column is lost. */
  readonly resolvedColumnKey: string | null
}

/** An element with the worst of its bindings. */
interface CheckedElement {
  readonly element: LabelElement
  readonly binding: ColumnRef
  readonly result: BindingResult
}

/** Without the elements that read no column, or none that anybody has chosen yet. */
export interface BindingCheck {
  readonly results: readonly CheckedElement[]
}

const DOUBTS: Readonly<Record<BindingStatus, number>> = {
  lost: 2,
  byKey: 1,
  byName: 0,
  byColumn: 0,
}

export function checkBindings(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): BindingCheck {
  return { results: elements.flatMap((element) => checkElement(element, columns)) }
}

function checkElement(element: LabelElement, columns: readonly SheetColumn[]): CheckedElement[] {
  return chosenBindings(element)
    .map((binding) => {
      const { index, status } = findColumnBinding(columns, binding)
      return {
        element,
        binding,
        result: { status, resolvedColumnKey: columns[index]?.key ?? null },
      }
    })
    .toSorted((left, right) => DOUBTS[right.result.status] - DOUBTS[left.result.status])
    .slice(0, 1)
}

/** Changes exactly when a check could come out differently. */
export function bindingFingerprint(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): string {
  const bindings = elements.map((element) => [
    element.id,
    chosenBindings(element).map(({ columnKey, columnName }) => [columnKey, columnName]),
  ])
  return JSON.stringify([bindings, columns.map(({ key, name }) => [key, name])])
}

/** `elements` as they are now: one may have a new name since the check. */
export function bindingIssues(
  { results }: BindingCheck,
  elements: readonly LabelElement[],
): BindingIssue[] {
  const names = new Map(elements.map(({ id, name }) => [id, name]))
  return results
    .filter(({ result }) => result.status === 'byKey' || result.status === 'lost')
    .map(({ element, binding, result }) => ({
      elementId: element.id,
      elementName: names.get(element.id) ?? element.name,
      columnKey: binding.columnKey,
      columnName: binding.columnName,
      result,
    }))
}

/** The elements with a column that nobody has chosen yet. */
export function unboundElements(elements: readonly LabelElement[]): LabelElement[] {
  return elements.filter((element) => !readBindings(element).every(isBound))
}

/** The element bound to its columns as the sheet has them now, itself when it is already. */
export function withPresentColumns(
  element: LabelElement,
  columns: readonly SheetColumn[],
): LabelElement {
  const isPresent = (binding: ColumnRef) => {
    const { columnKey, columnName } = presentBinding(binding, columns)
    return columnKey === binding.columnKey && columnName === binding.columnName
  }
  if (readBindings(element).every(isPresent)) return element
  const copy = { ...element, source: clone(element.source) }
  for (const binding of readBindings(copy)) Object.assign(binding, presentBinding(binding, columns))
  return copy
}

/**
 * A column found by its name may have another key. One that the letter alone finds may have another
 * name, and the canvas would go on showing the old one for what is no longer printed.
 */
function presentBinding(binding: ColumnRef, columns: readonly SheetColumn[]): ColumnRef {
  const { columnKey, columnName } = binding
  const { index, status } = findColumnBinding(columns, binding)
  const column = columns[index]
  if (column && status === 'byName') return { columnKey: column.key, columnName }
  if (column && status === 'byColumn') {
    return { columnKey, columnName: column.name.trim() || columnName }
  }
  return { columnKey, columnName }
}

function chosenBindings(element: LabelElement): ColumnRef[] {
  return readBindings(element).filter(isBound)
}

/** Elements of a kind that only newer versions know may have no source. */
function readBindings({ source }: Partial<LabelElement>): ColumnRef[] {
  return source ? columnsRead(source) : []
}

function isBound({ columnKey, columnName }: ColumnRef): boolean {
  return columnKey !== '' || columnName.trim() !== ''
}
