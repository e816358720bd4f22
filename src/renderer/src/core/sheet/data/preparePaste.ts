import type { PrintConfig, SheetRow } from '@/core/document/records'
import { fitToRows, makeColumns, type HeaderMeasure } from './columns'
import { counterparts } from './matchColumns'
import { resolvePrintConfig, type ImportState } from './prepareImport'
import { newRow } from './storedRow'

interface PastedTexts {
  readonly current: ImportState
  readonly headers: readonly { colIndex: number; value: string }[]
  readonly cells: readonly { rowIndex: number; colIndex: number; value: string }[]
  /** The products of a new order, null without one. */
  readonly orderedRows: ReadonlySet<number> | null
  readonly measureHeader: HeaderMeasure
  readonly measureCell: ((text: string) => number) | null
}

/**
 * What the sheet becomes when columns with their headers are pasted over it. What they do not reach
 * stays. Headers alone correct those before.
 */
export function preparePaste({ current, headers, cells, orderedRows, ...measures }: PastedTexts) {
  const names = current.columns.map(({ name }) => name)
  for (const { colIndex, value } of headers) names[colIndex] = value
  const made = makeColumns(names, measures.measureHeader)
  const places = names.map((name, index) => {
    const column = current.columns[index]
    if (!column || cells.length === 0) return column ? index : null
    // A column that was cut out may stand elsewhere now.
    const isThere = column.name.trim() || current.rows.some((row) => row.cells[index])
    return isThere && column.name.trim() === name.trim() ? index : null
  })
  const positionsBefore = counterparts(current.columns, made, places)
  // Where none was chosen, only a pasted header can be one.
  const eligible = orderedRows ? made : headers.flatMap(({ colIndex }) => made[colIndex] ?? [])
  const resolved = resolvePrintConfig(current, made, positionsBefore, eligible)
  const printConfig = orderedRows ? configOfNextOrder(current, resolved, orderedRows) : resolved
  const { qtyColumnKey } = printConfig
  const sources = made.map(({ key }, index) => {
    // Another header in the place of one that is gone may correct it, but prices are no quantities.
    const isNewQuantity = key === qtyColumnKey && key !== current.printConfig.qtyColumnKey
    const isOther = positionsBefore.includes(index) || isNewQuantity
    return positionsBefore[index] ?? (isOther ? -1 : index)
  })

  const rows = current.rows.map((row, rowIndex): SheetRow => ({
    ...row,
    checked: row.checked || orderedRows?.has(rowIndex) === true,
    cells: sources.map((source) => row.cells[source] ?? ''),
  }))
  for (const { rowIndex, colIndex, value } of cells) {
    while (rows.length <= rowIndex) rows.push(newRow(made.length, true))
    const [row, column] = [rows[rowIndex], made[colIndex]]
    if (row && column) row.cells[colIndex] = value
  }
  const { measureCell } = measures
  const fitted = measureCell ? fitToRows(made, 0, rows, measureCell) : made
  const columns = fitted.map((column, index) => {
    const { key, name } = column
    return { ...column, ...current.columns[positionsBefore[index] ?? -1], key, name }
  })
  return { state: { columns, rows, printConfig }, positionsBefore }
}

/**
 * The chosen columns stay chosen, and none stays none. But where all quantities were 1 nobody may have
 * noticed that they were not counted: those of the next order are.
 */
function configOfNextOrder(
  { printConfig, columns, rows }: ImportState,
  { qtyColumnKey }: PrintConfig,
  orderedRows: ReadonlySet<number>,
): PrintConfig {
  const column = columns.findIndex(({ key }) => key === qtyColumnKey)
  const isOneLabel = (rowIndex: number) => /^1?$/.test(rows[rowIndex]?.cells[column]?.trim() ?? '')
  return {
    ...printConfig,
    ...([...orderedRows].every(isOneLabel) && { qtyColumnKey }),
    // A range of row numbers was meant for the order before.
    ...(printConfig.rangeMode === 'rows' && { rangeMode: 'checked' }),
  }
}
