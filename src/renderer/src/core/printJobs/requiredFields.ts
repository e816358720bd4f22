/*
 * Finds the cells that a row must have filled before its labels can print in full. Elements that
 * are required, visible and of a known kind are picked first, then each printable row is held
 * against them, and a source that comes out blank becomes an issue. Several templates are checked
 * one after another and their issues merged by row and element. Nothing is stored between calls.
 */
import { findColumnBinding } from '../document/columnBinding'
import type { ColumnRef, ElementSource, LabelElement, SheetColumn } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { isBlank } from '../rendering/hiddenEnds'
import { printableRows, type PrecheckRows } from './precheckRows'

export interface RequiredFieldIssue {
  readonly rowNumber: number
  readonly rowId: string
  readonly elementId: string
  readonly elementName: string
  /** Null for a source that reads no column of its own. */
  readonly columnName: string | null
}

/** Templates that share an element report it once a row. */
export function requiredIssuesFor(
  templates: readonly { readonly elements: readonly LabelElement[] }[],
  rows: PrecheckRows,
): RequiredFieldIssue[] {
  const issues = new Map<string, RequiredFieldIssue>()
  for (const { elements } of templates) {
    for (const issue of buildRequiredFieldIssues({ ...rows, elements })) {
      // The pair is written as JSON so that two ids cannot run together: "a" with "bc" and "ab"
      // with "c" stay two keys. The first issue of a key wins, and the Map keeps the order in
      // which issues were found.
      const key = JSON.stringify([issue.rowId, issue.elementId])
      if (!issues.has(key)) issues.set(key, issue)
    }
  }
  return [...issues.values()]
}

export function buildRequiredFieldIssues(
  input: PrecheckRows & { readonly elements: readonly LabelElement[] },
): RequiredFieldIssue[] {
  const elements = input.elements.filter(
    (element) => element.required === true && element.visible && isKnownElement(element),
  )
  if (elements.length === 0) return []
  return printableRows(input).flatMap(({ rowNumber, rowId, cells }) =>
    elements
      .filter(({ source }) => isBlank(requiredSourceValue(source, input.columns, cells)))
      .map(({ id, name, source }) => ({
        rowNumber,
        rowId,
        elementId: id,
        elementName: name,
        columnName: readsCell(source) ? source.columnName : null,
      })),
  )
}

/** What the user has to fill in: affixes, mappings and formats make no blank cell less blank. */
function requiredSourceValue(
  source: ElementSource,
  columns: readonly SheetColumn[],
  cells: readonly string[],
): string {
  // A column that is not found, or a row shorter than the sheet, reads as empty text and so counts
  // as blank.
  const columnText = (binding: ColumnRef) => cells[findColumnBinding(columns, binding).index] ?? ''
  if (readsCell(source)) return columnText(source)
  switch (source.mode) {
    case 'static':
    case 'batch':
      return source.value
    case 'serial':
      return String(source.start)
    case 'date':
      return source.format
    case 'concat':
      // The parts are joined before the blank test, so one filled part is enough: a text part
      // "No." beside a blank column raises no issue. A variable part may hold a concat of its own,
      // hence the recursion.
      return source.parts
        .map((part) => {
          if (part.kind === 'variable') return requiredSourceValue(part.source, columns, cells)
          return part.kind === 'text' ? part.value : columnText(part)
        })
        .join('')
  }
}

/**
 * Narrows the type as well, so that callers may read the column name of the source.
 */
function readsCell(
  source: ElementSource,
): source is Extract<ElementSource, { mode: 'column' | 'lookup' | 'price' }> {
  return source.mode === 'column' || source.mode === 'lookup' || source.mode === 'price'
}
