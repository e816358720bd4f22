import type { SheetRow } from '@/core/document/records'

/** A row is replaced, never changed in place: the undo steps share it. */
export type StoredRow = Readonly<Omit<SheetRow, 'cells'>> & { readonly cells: readonly string[] }

/** A row with exactly one text for each column. */
export function copyRow<Row extends StoredRow>(row: Row, columnCount: number): Row {
  if (!Array.isArray(row.cells)) throw new TypeError(NOT_TEXT)
  row.cells.forEach(requireCellText)
  return { ...row, cells: toLength(row.cells, columnCount) }
}

const NOT_TEXT = '单元格内容必须是字符串'

/** Types are no proof here: a number among the cells would make the saved project unreadable. */
export function requireCellText(value: unknown): void {
  if (typeof value !== 'string') throw new TypeError(NOT_TEXT)
}

export function toLength(cells: readonly string[], length: number): string[] {
  // A call for each cell would take most of the time in which a large sheet is loaded.
  const texts: string[] = []
  for (let index = 0; index < length; index++) texts.push(cells[index] ?? '')
  return texts
}

export function newRow(columnCount: number, checked: boolean): SheetRow {
  return { id: crypto.randomUUID(), checked, cells: toLength([], columnCount) }
}
