import {
  resolveAll,
  resolveBinding,
  usesColumnKeysOnly,
  type BindingReport,
  type BindingResolution,
} from '../document/columnBinding'
import type { LabelElement, SheetColumn } from '../document/records'

/** A binding that the user should look at: its column is gone, or was only found by its letter. */
export interface BindingIssue {
  readonly elementId: string
  readonly elementName: string
  readonly columnName: string
  readonly columnKey: string
  readonly result: BindingResolution
}

/** Matches copies: the elements stay as they are. */
export function checkBindings(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): BindingReport {
  const originals = new Map(
    elements.filter(isChecked).map((element) => [copyWithSource(element), element]),
  )
  const report = resolveAll([...originals.keys()], columns)
  const results = report.results.map(({ element, result }) => ({
    element: originals.get(element) ?? element,
    result,
  }))
  return { ...report, results }
}

/** Changes exactly when a check could come out differently. */
export function bindingFingerprint(
  elements: readonly LabelElement[],
  columns: readonly SheetColumn[],
): string {
  const bindings = elements.filter(hasSource).map(({ id, source }) => {
    const { columnKey, columnName } = boundColumn(source)
    return [id, source.mode, columnKey, columnName]
  })
  return JSON.stringify([bindings, columns.map(({ key, name }) => [key, name])])
}

/** `elements` as they are now: one may have a new name since the check. */
export function bindingIssues(
  { results }: BindingReport,
  elements: readonly LabelElement[],
): BindingIssue[] {
  const names = new Map(elements.map(({ id, name }) => [id, name]))
  return results
    .filter(({ result }) => result.status === 'byKey' || result.status === 'lost')
    .map(({ element, result }) => ({
      elementId: element.id,
      elementName: names.get(element.id) ?? element.name,
      ...boundColumn(element.source),
      result,
    }))
}

/** The element bound to the present key of the column that it names, itself when it is already. */
export function followColumn(element: LabelElement, columns: readonly SheetColumn[]): LabelElement {
  if (!hasSource(element) || element.source.mode !== 'column') return element
  const copy = copyWithSource(element)
  return resolveBinding(copy.source, columns).updatedColumnKey === null ? element : copy
}

function isChecked(element: LabelElement): boolean {
  if (!hasSource(element)) return false
  if (!usesColumnKeysOnly) return true
  const { columnKey, columnName } = boundColumn(element.source)
  return columnKey !== '' || columnName.trim() !== ''
}

/** Elements of a kind that only newer versions know may have none. */
function hasSource(element: Partial<LabelElement>): boolean {
  return element.source !== undefined
}

function boundColumn(source: LabelElement['source']) {
  if (source.mode !== 'column') return { columnKey: '', columnName: '' }
  const { columnKey, columnName } = source
  return { columnKey, columnName }
}

function copyWithSource(element: LabelElement): LabelElement {
  return { ...element, source: { ...element.source } }
}
