import { indexToColumnKey } from '@/core/document/columnKeys'
import type { SheetColumn } from '@/core/document/records'
import { DEFAULT_COLUMN_WIDTH, headerFitWidth } from '@/core/sheet/gridGeometry'
import type { StoredRow } from './storedRow'

/** Enough to see how long the texts of a column are. */
const MEASURED_ROWS = 200

/** Measures headers in the font in which the grid draws them. */
export interface HeaderMeasure {
  /** In pixels; null where no text can be measured. */
  readonly textWidth: (text: string) => number | null
  readonly filterAllowance: number
}

export function makeColumns(names: readonly string[], measure?: HeaderMeasure): SheetColumn[] {
  return names.map((name, index) => ({
    key: indexToColumnKey(index),
    name,
    width: columnWidthFor(name, measure),
    isBlank: false,
  }))
}

function columnWidthFor(name: string, measure?: HeaderMeasure): number {
  const textWidth = measure?.textWidth(name) ?? null
  if (!measure || textWidth === null) return DEFAULT_COLUMN_WIDTH
  return headerFitWidth(textWidth, measure.filterAllowance)
}

/** The columns from `firstIndex` on, wide enough for what these rows hold, too. */
export function fitToRows(
  columns: readonly SheetColumn[],
  firstIndex: number,
  rows: readonly Pick<StoredRow, 'cells'>[],
  textWidth: (text: string) => number,
): SheetColumn[] {
  const measured = rows.slice(0, MEASURED_ROWS)
  return columns.map((column, index) => {
    if (index < firstIndex) return column
    const widest = Math.max(0, ...measured.map(({ cells }) => textWidth(cells[index] ?? '')))
    return { ...column, width: Math.max(column.width, headerFitWidth(widest, 0)) }
  })
}

/** A column at the default width was never resized: it may grow to show its header. */
export function fitUntouchedColumns(
  columns: readonly SheetColumn[],
  measure?: HeaderMeasure,
): SheetColumn[] {
  return columns.map((column) =>
    column.width === DEFAULT_COLUMN_WIDTH
      ? { ...column, width: Math.max(column.width, columnWidthFor(column.name, measure)) }
      : column,
  )
}

/** Gives each column the key of its position. */
export function reorderColumns(columns: readonly SheetColumn[]): SheetColumn[] {
  return columns.map((column, index) => ({ ...column, key: indexToColumnKey(index) }))
}

export function selectedColumnName(
  columns: readonly SheetColumn[],
  key: string | null,
): string | null {
  return columns.find((column) => column.key === key)?.name ?? null
}

export function matchingKey(columns: readonly SheetColumn[], name: string | null): string | null {
  return columns.find((column) => column.name.trim() === name?.trim())?.key ?? null
}
