import { findColumnBinding } from '../document/columnBinding'
import { indexToColumnKey } from '../document/columnKeys'
import type { Project, SheetColumn, SheetRow, Template } from '../document/records'
import { counterparts, type ColumnPositions } from '../sheet/data/matchColumns'
import { remapElement } from '../templates/columnKeyRemap'

/** What an office changed from one revision to the next. Both know their columns by letters. */
export interface OfficeChanges {
  /** For each column of the next revision its position in the one before; null for a new one. */
  readonly positionsBefore: ColumnPositions
  /** Then every label is another one. */
  readonly isTemplateChanged: boolean
  readonly isRowChanged: (row: SheetRow) => boolean
}

export function officeChanges(sent: Project, next: Project): OfficeChanges {
  const positionsBefore = columnsBefore(sent.sheet.columns, next.sheet.columns)
  const rowsBefore = new Map(sent.sheet.rows.map((row) => [row.id, row]))
  const [qtyBefore, qtyNow] = [qtyIndexOf(sent), qtyIndexOf(next)]
  const printedBefore = new Set(
    sent.templates.map((template) =>
      printedPart(template, sent.sheet.columns, (index) => positionsBefore.indexOf(index)),
    ),
  )
  return {
    positionsBefore,
    isTemplateChanged: next.templates.some(
      (template) => !printedBefore.has(printedPart(template, next.sheet.columns, (index) => index)),
    ),
    isRowChanged(row) {
      const before = rowsBefore.get(row.id)
      if (!before || before.cells[qtyBefore] !== row.cells[qtyNow]) return true
      // A column that only one revision has is on no label, or the template has changed with it.
      return positionsBefore.some(
        (position, index) => position !== null && before.cells[position] !== row.cells[index],
      )
    },
  }
}

/** -1 without a quantity column. */
export function qtyIndexOf({ sheet, printConfig }: Project): number {
  return sheet.columns.findIndex(({ key }) => key === printConfig.qtyColumnKey)
}

/** By name; one that found no counterpart may have got another name in its place. */
function columnsBefore(
  before: readonly SheetColumn[],
  now: readonly SheetColumn[],
): ColumnPositions {
  const byName = counterparts(before, now)
  const found = new Set(byName)
  return byName.map(
    (position, index) => position ?? (index < before.length && !found.has(index) ? index : null),
  )
}

/** As text. Names, ids and times are on no label. */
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
    } = remapElement(element, (binding) => {
      const { index } = findColumnBinding(columns, binding)
      const place = index === -1 ? -1 : placeOf(index)
      return { columnKey: place === -1 ? '' : indexToColumnKey(place), columnName: '' }
    })
    return rest
  })
  return JSON.stringify([label, autoCompleteBarcodeCheckDigit, printed])
}
