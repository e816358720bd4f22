import type { PrintConfig, SheetColumn } from '@/core/document/records'
import { findBarcodeColumnKey, findQtyColumnKey } from '@/core/quantity/columnRules'
import {
  makeColumns,
  matchingKey,
  reorderColumns,
  selectedColumnName,
  type HeaderMeasure,
} from './columns'
import { sanitizeImportedRows } from './importedRows'
import { matchColumns, type ColumnMatch } from './matchColumns'
import { toLength, type StoredRow } from './storedRow'

/** "append" keeps the sheet and adds the rows below, "overwrite" replaces columns and rows. */
export type ImportMode = 'append' | 'overwrite'

/** All that an import changes. */
export interface ImportState {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly StoredRow[]
  readonly printConfig: Readonly<PrintConfig>
}

export interface PreparedImport {
  readonly state: ImportState
  readonly columnMatch: ColumnMatch
  /** Some imported rows had another length than the header, or cells that are no texts. */
  readonly corrected: boolean
}

interface ImportOptions {
  mode: ImportMode
  current: ImportState
  incomingColumnNames: readonly string[]
  incomingRows: readonly (readonly unknown[])[]
  /** One for each imported row. */
  incomingRowIds: readonly string[]
  measureHeader?: HeaderMeasure
}

/** What the sheet becomes; the sheet itself stays as it is. */
export function prepareImport(options: ImportOptions): PreparedImport {
  const { mode, current, incomingColumnNames, incomingRows, incomingRowIds } = options
  if (incomingRowIds.length !== incomingRows.length) {
    throw new RangeError('导入行标识数量必须与数据行数一致')
  }
  const { rows, corrected } = sanitizeImportedRows(incomingRows, incomingColumnNames.length)
  const incoming = rows.map((cells, i) => ({ id: incomingRowIds[i] ?? '', checked: true, cells }))
  const columnMatch = matchColumns(current.columns, incomingColumnNames)
  const merged =
    mode === 'overwrite'
      ? { columns: makeColumns(incomingColumnNames, options.measureHeader), rows: incoming }
      : append(current, incoming, columnMatch, options.measureHeader)
  const printConfig = resolvePrintConfig(current.printConfig, current.columns, merged.columns)
  return { state: { ...merged, printConfig }, columnMatch, corrected }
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

/** The chosen columns are followed by name; one that is gone is detected anew. */
function resolvePrintConfig(
  config: Readonly<PrintConfig>,
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
): PrintConfig {
  const follow = (key: string | null) => matchingKey(to, selectedColumnName(from, key))
  return {
    ...config,
    qtyColumnKey: follow(config.qtyColumnKey) ?? findQtyColumnKey(to),
    barcodeColumnKey: follow(config.barcodeColumnKey) ?? findBarcodeColumnKey(to),
  }
}
