import type { SheetColumn, SheetRow } from '@/core/document/records'
import { makeColumns } from './columns'
import { counterparts } from './matchColumns'
import { positionsFrom } from './positions'
import { resolvePrintConfig, settle, type ImportMeasures, type ImportState } from './prepareImport'
import { newRow } from './storedRow'

interface PastedTexts extends ImportMeasures {
  readonly current: ImportState
  readonly headers: readonly { readonly colIndex: number; readonly value: string }[]
  readonly cells: readonly {
    readonly rowIndex: number
    readonly colIndex: number
    readonly value: string
  }[]
}

/**
 * What the sheet becomes when texts are pasted from the row of its headers on. They lie over it:
 * what they do not reach stays, in the rows below under the headers that it had. With rows the
 * texts are a table, and read like an imported one; headers alone only correct those before.
 */
export function preparePaste({ current, headers, cells, ...measures }: PastedTexts) {
  const names = new Map(headers.map(({ colIndex, value }) => [colIndex, value]))
  const width = Math.max(current.columns.length, (headers.at(-1)?.colIndex ?? -1) + 1)
  const places = positionsFrom(0, width)
  const columns = makeColumns(
    places.map((index) => names.get(index) ?? current.columns[index]?.name ?? ''),
    measures.measureHeader,
  ).map((column, index) => ({ ...column, ...current.columns[index], name: column.name }))

  const stay = places.map((index) => (index < current.columns.length ? index : null))
  const positionsBefore = cells.length > 0 ? counterparts(current.columns, columns) : stay
  const { qtyColumnKey } = resolvePrintConfig(current, columns, positionsBefore)
  const isNewQuantity = ({ key }: SheetColumn) =>
    key === qtyColumnKey && key !== current.printConfig.qtyColumnKey
  /** Another header in the place of one that is gone may correct it, but prices are no quantities. */
  const sources = columns.map((column, index) => {
    if (!names.has(index)) return index
    const isElsewhere = positionsBefore.includes(index)
    return positionsBefore[index] ?? (isElsewhere || isNewQuantity(column) ? null : index)
  })
  const rows: SheetRow[] = current.rows.map((row) => ({
    ...row,
    cells: sources.map((source) => row.cells[source ?? -1] ?? ''),
  }))
  for (const { rowIndex, colIndex, value } of cells) {
    while (rows.length <= rowIndex) rows.push(newRow(width, true))
    const row = rows[rowIndex]
    if (row?.cells[colIndex] === undefined) continue
    row.cells[colIndex] = value
    // From the first column on it is another product; columns beside that only complete it.
    row.checked ||= names.has(0)
  }
  const newFrom = { column: current.columns.length, row: 0 }
  const merged = { columns, rows, positionsBefore, newFrom }
  return { positionsBefore, ...settle(current, merged, measures) }
}
