import type { SheetColumn, Template } from './document/records'
import { patchElement } from './elements/normalizeElement'
import { newRow, type StoredRow } from './sheet/data/storedRow'

/** What stands in an open editor, and not in the project yet. */
export type TypedText =
  | { readonly elementId: string; readonly text: string }
  /** Without a row it is the name of the column. */
  | { readonly rowIndex: number | null; readonly colIndex: number; readonly text: string }

interface Work {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly StoredRow[]
  readonly templates: readonly Template[]
}

/** As if the editor had been left. */
export function withTypedText(work: Work, typed: TypedText): Work {
  if ('elementId' in typed) {
    const source = { mode: 'static', value: typed.text } as const
    const templates = work.templates.map((template) => {
      const elements = template.elements.map((element) =>
        element.id === typed.elementId ? patchElement(element, { source }) : element,
      )
      return { ...template, elements }
    })
    return { ...work, templates }
  }
  const { rowIndex, colIndex, text } = typed
  const column = work.columns[colIndex]
  if (!column) return work
  if (rowIndex === null) {
    return { ...work, columns: work.columns.with(colIndex, { ...column, name: text }) }
  }
  const isNew = rowIndex === work.rows.length && text !== ''
  const row = isNew ? newRow(work.columns.length, true) : work.rows[rowIndex]
  if (!row) return work
  const cells = row.cells.with(colIndex, text)
  const rows = [...work.rows]
  rows[rowIndex] = { ...row, cells }
  return { ...work, rows }
}
