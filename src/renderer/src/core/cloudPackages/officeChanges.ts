import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { Project, SheetColumn, SheetRow, Template } from '../document/records'
import type { ChangedLabels } from '../printLogs/changedLabels'
import { counterparts, type ColumnPositions } from '../sheet/data/matchColumns'
import { remapElement } from '../templates/columnKeyRemap'

/** What an office changed from one revision to the next. Both know their columns by letters. */
export interface OfficeChanges {
  /** For each column of the next revision its position in the one before; null for a new one. */
  readonly positionsBefore: ColumnPositions
  /** Then every label is another one. */
  readonly isTemplateChanged: boolean
  readonly isRowChanged: (row: SheetRow) => boolean
  /** Blank for a new row. */
  readonly quantityBefore: (row: SheetRow) => string
  readonly changedLabels: ChangedLabels
}

/** An article has the same id in both. */
export function officeChanges(
  sent: Project,
  next: Project,
  positionsBefore: ColumnPositions,
): OfficeChanges {
  const rowsBefore = new Map(sent.sheet.rows.map((row) => [row.id, row]))
  const [qtyBefore, qtyNow] = [qtyIndexOf(sent), qtyIndexOf(next)]
  const partsBefore = printedParts(sent, (index) => positionsBefore.indexOf(index))
  const partsNow = printedParts(next, (index) => index)
  const onLabels = printedColumns(next)
  // A reprint says the quantities that its job had.
  onLabels.delete(qtyNow)

  function isChanged({ id, cells }: SheetRow, isCompared: (column: number) => boolean): boolean {
    const before = rowsBefore.get(id)
    if (!before) return true
    // A column that only one revision has is on no label, or the template has changed with it.
    return positionsBefore.some(
      (position, index) =>
        position !== null && isCompared(index) && before.cells[position] !== cells[index],
    )
  }

  function quantityBefore({ id }: SheetRow): string {
    return rowsBefore.get(id)?.cells[qtyBefore] ?? ''
  }

  return {
    positionsBefore,
    isTemplateChanged: [...partsNow.values()].some(
      (part) => ![...partsBefore.values()].includes(part),
    ),
    isRowChanged: (row) =>
      quantityBefore(row) !== (row.cells[qtyNow] ?? '') || isChanged(row, () => true),
    quantityBefore,
    changedLabels: {
      rowIds: idsOf(next.sheet.rows, (row) => isChanged(row, (column) => onLabels.has(column))),
      templateIds: idsOf(next.templates, ({ id }) => partsBefore.get(id) !== partsNow.get(id)),
    },
  }
}

function idsOf<Item extends { readonly id: string }>(
  items: readonly Item[],
  isWanted: (item: Item) => boolean,
): ReadonlySet<string> {
  return new Set(items.filter(isWanted).map(({ id }) => id))
}

/** -1 without a quantity column. */
export function qtyIndexOf({ sheet, printConfig }: Project): number {
  return sheet.columns.findIndex(({ key }) => key === printConfig.qtyColumnKey)
}

/** By name; one that found no counterpart may have got another name in its place. */
export function columnsBefore(
  before: readonly SheetColumn[],
  now: readonly SheetColumn[],
): ColumnPositions {
  const byName = counterparts(before, now)
  const found = new Set(byName)
  return byName.map(
    (position, index) => position ?? (index < before.length && !found.has(index) ? index : null),
  )
}

/** What of each template is on its labels, as text, by its id. */
function printedParts(
  { templates, sheet }: Project,
  placeOf: (columnIndex: number) => number,
): ReadonlyMap<string, string> {
  return new Map(
    templates.map((template) => [template.id, printedPart(template, sheet.columns, placeOf)]),
  )
}

/** Names, ids and times are on no label. */
function printedPart(
  { label, autoCompleteBarcodeCheckDigit, elements }: Template,
  columns: readonly SheetColumn[],
  placeOf: (columnIndex: number) => number,
): string {
  const printed = elements.map((element) => {
    const {
      id: _id,
      name: _name,
      ...rest
    } = remapElement(element, () => ({ columnKey: '', columnName: '' }))
    const places = columnsRead(element.source).map((binding) => {
      const { index } = findColumnBinding(columns, binding)
      return index === -1 ? null : placeOf(index)
    })
    return [rest, places]
  })
  return JSON.stringify([label, autoCompleteBarcodeCheckDigit, printed])
}

function printedColumns({ templates, sheet }: Project): Set<number> {
  const sources = templates.flatMap(({ elements }) => elements.map(({ source }) => source))
  const bindings = sources.flatMap(columnsRead)
  return new Set(bindings.map((binding) => findColumnBinding(sheet.columns, binding).index))
}
