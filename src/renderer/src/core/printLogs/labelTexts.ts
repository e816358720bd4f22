import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { LabelElement, PrintLog, SheetColumn } from '../document/records'

/** So short that a record can keep one for each of its rows. */
const DIGEST_LENGTH = 7
const DIGEST_BASE = 36

export interface LabelledSheet {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
  /** The same article with another quantity is no other label. */
  readonly qtyColumnKey: string | null
}

/** What a template's label of a row says, as a digest of the cells that it prints. */
export function createLabelTextOf(
  elements: readonly LabelElement[],
  { columns, qtyColumnKey }: Omit<LabelledSheet, 'rows'>,
): (cells: readonly string[]) => string {
  // Elements keep their ids: columns may change their places and names, and nothing is said anew.
  const bindings = elements
    .toSorted((a, b) => (a.id < b.id ? -1 : Number(a.id > b.id)))
    .flatMap(({ source }) => columnsRead(source))
  const printed = new Set(bindings.map((binding) => findColumnBinding(columns, binding).index))
  const positions = [...printed].filter(
    (index) => columns[index] && columns[index].key !== qtyColumnKey,
  )
  return (cells) => digestOf(positions.map((index) => cells[index] ?? ''))
}

/** For a record: the digests of all rows as one text for each template. */
export function labelTextsOf(
  templates: readonly { readonly elements: readonly LabelElement[] }[],
  sheet: LabelledSheet,
): string[] {
  return templates.map(({ elements }) => {
    const labelTextOf = createLabelTextOf(elements, sheet)
    return sheet.rows.map(({ cells }) => labelTextOf(cells)).join('')
  })
}

/** By the places of template and row in the record. Null where an older record does not tell. */
export function loggedLabelTexts({
  labelTexts,
  rowIds,
}: PrintLog): (templateIndex: number, rowIndex: number) => string | null {
  const texts: unknown[] = Array.isArray(labelTexts) ? labelTexts : []
  return (templateIndex, rowIndex) => {
    const text = texts[templateIndex]
    if (typeof text !== 'string' || text.length !== rowIds.length * DIGEST_LENGTH) return null
    return text.slice(rowIndex * DIGEST_LENGTH, (rowIndex + 1) * DIGEST_LENGTH)
  }
}

/** FNV-1a. */
function digestOf(texts: readonly string[]): string {
  const text = texts.join('\0')
  let hash = 0x811c9dc5
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193)
  }
  return (hash >>> 0).toString(DIGEST_BASE).padStart(DIGEST_LENGTH, '0')
}
