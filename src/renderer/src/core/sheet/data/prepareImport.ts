import type { PrintConfig, SheetColumn } from '@/core/document/records'
import { FIND_COLUMN, findQtyColumnKey, type ColumnChoice } from '@/core/quantity/columnRules'
import {
  fitToRows,
  makeColumns,
  matchingKey,
  reorderColumns,
  selectedColumnName,
  type HeaderMeasure,
} from './columns'
import { counterparts, matchColumns, type ColumnMatch, type ColumnPositions } from './matchColumns'
import { toLength, type StoredRow } from './storedRow'

/** "append" keeps the sheet and adds the rows below, "overwrite" replaces columns and rows. */
export type ImportMode = 'append' | 'overwrite'

/** All that an import changes. */
export interface ImportState {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly StoredRow[]
  readonly printConfig: Readonly<PrintConfig>
}

interface PreparedImport {
  readonly state: ImportState
  readonly columnMatch: ColumnMatch
  /** For each column the position that it had before; null for a new one. */
  readonly positionsBefore: ColumnPositions
  /** Some imported rows had another length than the header, or cells that are no texts. */
  readonly corrected: boolean
  /** Rows printed by a quantity column until now, and each prints one label from now on. */
  readonly lostQtyColumn: boolean
}

interface ImportOptions {
  mode: ImportMode
  current: ImportState
  incomingColumnNames: readonly string[]
  incomingRows: readonly (readonly unknown[])[]
  /** One for each imported row. */
  incomingRowIds: readonly string[]
  /** For imported columns that are known to continue a column, whatever that is called. */
  linkedPositions?: ColumnPositions
  measureHeader?: HeaderMeasure
  /** New columns are as wide as their texts, where these can be measured. */
  measureCell?: ((text: string) => number) | null
}

/** What the sheet becomes; the sheet itself stays as it is. */
export function prepareImport(options: ImportOptions): PreparedImport {
  const { mode, current, incomingColumnNames, incomingRows, incomingRowIds } = options
  const { linkedPositions, measureHeader, measureCell } = options
  if (incomingRowIds.length !== incomingRows.length) {
    throw new RangeError('导入行标识数量必须与数据行数一致')
  }
  const incoming = incomingRows.map((given, i) => ({
    id: incomingRowIds[i] ?? '',
    checked: true,
    cells: incomingColumnNames.map((_, column) => String(given[column] ?? '')),
  }))
  const corrected = incomingRows.some(
    (given, i) =>
      given.length !== incomingColumnNames.length ||
      given.some((cell, column) => cell !== incoming[i]?.cells[column]),
  )
  const linked = mode === 'append' ? withQuantities(options) : linkedPositions
  const columnMatch = matchColumns(current.columns, incomingColumnNames, linked)
  const merged =
    mode === 'overwrite'
      ? { columns: makeColumns(incomingColumnNames, measureHeader), rows: incoming }
      : append(current, incoming, columnMatch, measureHeader)
  const positionsBefore =
    mode === 'overwrite'
      ? counterparts(current.columns, merged.columns, linked)
      : merged.columns.map((_, index) => (index < current.columns.length ? index : null))
  const printConfig = resolvePrintConfig(current, merged.columns, positionsBefore)
  const isNewTable = merged.rows.length === incoming.length
  // A range of row numbers was meant for the rows that are gone.
  if (isNewTable && printConfig.rangeMode === 'rows') printConfig.rangeMode = 'checked'
  const firstNewColumn = mode === 'overwrite' ? 0 : current.columns.length
  const imported = merged.rows.slice(merged.rows.length - incoming.length)
  const columns = measureCell
    ? fitToRows(merged.columns, firstNewColumn, imported, measureCell)
    : merged.columns
  return {
    state: { columns, rows: merged.rows, printConfig },
    columnMatch,
    positionsBefore,
    corrected,
    lostQtyColumn: current.printConfig.qtyColumnKey !== null && printConfig.qtyColumnKey === null,
  }
}

/** The empty cells that the rows of both sides would get for the columns of the other. */
export function paddingOfAppend(
  { columns, rows }: Pick<ImportState, 'columns' | 'rows'>,
  incomingColumnNames: readonly string[],
  incomingRowCount: number,
): number {
  const newCount = matchColumns(columns, incomingColumnNames).newColumns.length
  const missingCount = columns.length + newCount - incomingColumnNames.length
  return rows.length * newCount + incomingRowCount * missingCount
}

/** A single column of quantities continues that of the sheet, which may have another header. */
function withQuantities(options: ImportOptions): ColumnPositions {
  const { incomingColumnNames: names, linkedPositions: linked = [] } = options
  const { columns, printConfig } = options.current
  const { mapping } = matchColumns(columns, names, linked)
  const [found, ...others] = mapping.filter(({ incomingIndex }) =>
    findQtyColumnKey([{ key: 'A', name: names[incomingIndex] ?? '' }]),
  )
  const position = columns.findIndex(({ key }) => key === printConfig.qtyColumnKey)
  const isTaken = mapping.some(({ existingIndex }) => existingIndex === position)
  if (position < 0 || isTaken || others[0] || found?.existingIndex !== null) return linked
  return mapping.map((entry) => (entry === found ? position : entry.existingIndex))
}

function append(
  current: ImportState,
  incoming: readonly StoredRow[],
  { mapping, newColumns }: ColumnMatch,
  measure?: HeaderMeasure,
): Pick<ImportState, 'columns' | 'rows'> {
  const columns = reorderColumns([...current.columns, ...makeColumns(newColumns, measure)])
  let nextNewColumn = current.columns.length
  const targets = mapping.map(({ existingIndex }) => existingIndex ?? nextNewColumn++)
  const place = (row: StoredRow): StoredRow => {
    const cells = columns.map(() => '')
    targets.forEach((target, i) => (cells[target] = row.cells[i] ?? ''))
    return { ...row, cells }
  }
  const existing = current.rows.map((row) => ({
    ...row,
    cells: toLength(row.cells, columns.length),
  }))
  return { columns, rows: [...existing, ...incoming.map(place)] }
}

/** A chosen column stays chosen while there is one of its name. Else the headers decide. */
export function resolvePrintConfig(
  { printConfig, columns: from }: ImportState,
  to: readonly SheetColumn[],
  positionsBefore: ColumnPositions,
  eligible = to,
): PrintConfig {
  function follow(choice: ColumnChoice) {
    const [key, find] = [printConfig[choice], FIND_COLUMN[choice]]
    if (key === null) return find(eligible)
    const position = from.findIndex((column) => column.key === key)
    const counterpart = to[positionsBefore.indexOf(position)]
    const name = selectedColumnName(from, key) || null
    return counterpart?.key ?? matchingKey(to, name) ?? find(to)
  }
  return {
    ...printConfig,
    qtyColumnKey: follow('qtyColumnKey'),
    barcodeColumnKey: follow('barcodeColumnKey'),
  }
}
