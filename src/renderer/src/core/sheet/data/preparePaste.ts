import type { SheetColumn, SheetRow } from '@/core/document/records'
import { fitToRows, makeColumns, type HeaderMeasure } from './columns'
import { counterparts, type ColumnPositions } from './matchColumns'
import { resolvePrintConfig, type ImportState } from './prepareImport'
import { newRow } from './storedRow'

interface PastedTexts {
  readonly current: ImportState
  readonly headers: readonly { colIndex: number; value: string }[]
  readonly cells: readonly { rowIndex: number; colIndex: number; value: string }[]
  readonly measureHeader: HeaderMeasure
  readonly measureCell: ((text: string) => number) | null
}

/**
 * What the sheet becomes when texts are pasted from the row of its headers on. They lie over it, and
 * what they do not reach stays. With rows they are a table, and read by its headers like an imported
 * one; headers alone only correct those before.
 */
export function preparePaste({ current, headers, cells, ...measures }: PastedTexts) {
  const names = current.columns.map(({ name }) => name)
  for (const { colIndex, value } of headers) names[colIndex] = value
  const made = makeColumns(names, measures.measureHeader)
  const places = names.map((_, index) => (index < current.columns.length ? index : null))
  const positionsBefore = counterparts(current.columns, made, cells.length > 0 ? [] : places)
  const printConfig = resolvePrintConfig(current, made, positionsBefore)

  const isPasted = new Set(headers.map(({ colIndex }) => colIndex))
  const origins = names.map((_, index) => (isPasted.has(index) ? positionsBefore[index] : index))
  const columns = made.map(({ key, name, ...column }, index) => ({
    ...column,
    ...current.columns[origins[index] ?? -1],
    key,
    name,
  }))
  const isQuantity = ({ key }: SheetColumn) => key === printConfig.qtyColumnKey
  const sources = columns.map((column, index) => {
    // Another header in the place of one that is gone may correct it, but prices are no quantities.
    const isNewQuantity = isQuantity(column) && column.key !== current.printConfig.qtyColumnKey
    const isOther = positionsBefore.includes(index) || isNewQuantity
    return origins[index] ?? (isOther ? null : index)
  })
  const rows = rowsUnder(sources, current)
  for (const { rowIndex, colIndex, value } of cells) {
    while (rows.length <= rowIndex) rows.push(newRow(columns.length, true))
    const [row, column] = [rows[rowIndex], columns[colIndex]]
    if (!row || !column) continue
    row.cells[colIndex] = value
    // From the first column on it is another product; columns beside that only complete it.
    row.checked ||= isPasted.has(0)
  }
  const { measureCell } = measures
  const fitted = measureCell ? fitToRows(columns, 0, rows, measureCell) : columns
  const sized = columns.map((column, index) => (origins[index] == null && fitted[index]) || column)
  return { state: { columns: sized, rows, printConfig }, positionsBefore }
}

function rowsUnder(sources: ColumnPositions, { rows }: ImportState): SheetRow[] {
  return rows.map((row) => ({
    ...row,
    cells: sources.map((source) => row.cells[source ?? -1] ?? ''),
  }))
}
