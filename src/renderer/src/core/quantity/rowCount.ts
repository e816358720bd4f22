import type { SheetColumn } from '../document/records'

export interface RowCount {
  /** Labels of the row: whole, and 0 unless the kind is "normal". */
  count: number
  kind: RowCountKind
}

/** "skipped": nothing to print. "abnormal": the cell holds no usable number. */
export type RowCountKind = 'normal' | 'skipped' | 'abnormal'

/**
 * Spreadsheet programs show 1200 as "1,200" or "1,200件"; each of these units has one label. No
 * exponent, no full-width digits: what looks odd is reported.
 */
const QTY_PATTERN =
  /^([+-]?(?:(?:[0-9]+|[0-9]{1,3}(?:,[0-9]{3})+)(?:\.[0-9]*)?|\.[0-9]+))\s*(?:[件个只条套双张枚顶对副份片箱盒包袋]|pcs)?$/i

/** The number alone; undefined where there is none. */
export function plainQuantity(text: string): string | undefined {
  return QTY_PATTERN.exec(text.trim())?.[1]?.replaceAll(',', '')
}

/** The cell with another number: labels may say its unit. */
export function withQuantity(cell: string, quantity: number | string): string {
  return cell.replace(/^\D*[0-9.,]*/, String(quantity))
}

/** Without a quantity column every row counts one label, whatever the multiplier. */
export function calcRowCount(
  cellValue: string,
  hasQtyColumn: boolean,
  multiplier: number,
): RowCount {
  if (!hasQtyColumn) return { count: 1, kind: 'normal' }
  const text = cellValue.trim()
  if (text === '') return { count: 0, kind: 'skipped' }
  const quantity = Number(plainQuantity(text))
  if (!Number.isFinite(quantity)) return { count: 0, kind: 'abnormal' }
  if (quantity <= 0) return { count: 0, kind: 'skipped' }
  if (quantity < 1) return { count: 0, kind: 'abnormal' }
  return { count: Math.floor(quantity) * multiplier, kind: 'normal' }
}

interface RowQuantity {
  count: number
  skipped: boolean
  abnormal: boolean
}

/** One row's own quantity, for the error marks of the sheet. */
export function calculateRowQuantity(
  row: { readonly cells: readonly string[] },
  qtyColumnIndex: number | null,
): RowQuantity {
  const { count, kind } = countOfCells(row.cells, qtyColumnIndex, 1)
  return { count, skipped: kind === 'skipped', abnormal: kind === 'abnormal' }
}

/** Null when no column is chosen; -1 when the chosen one is gone: then no row has a quantity. */
export function qtyColumnIndexOf(
  columns: readonly Pick<SheetColumn, 'key'>[],
  qtyColumnKey: string | null,
): number | null {
  return qtyColumnKey === null ? null : columns.findIndex(({ key }) => key === qtyColumnKey)
}

/** How many labels a row gives, for every print, preview, export and total alike. */
export function countOfCells(
  cells: readonly string[],
  qtyColumnIndex: number | null,
  multiplier: number,
): RowCount {
  const cell = qtyColumnIndex === null ? '' : (cells[qtyColumnIndex] ?? '')
  return calcRowCount(cell, qtyColumnIndex !== null, multiplier)
}
