import type { PrintLog, Project, SheetColumn } from '../document/records'
import { submittedPiecesByRow } from '../printLogs/submittedPieces'
import type { StoredRow } from '../sheet/data/storedRow'
import { forAllProductColumns, perProductColumn, type PerProductColumn } from './productColumns'
import type { ProductColumnKeys } from './productLink'

export interface LinkedSheet {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly StoredRow[]
}

/** A note such as the unit behind a column's name. */
const TRAILING_NOTE = /[(（][^)）]*[)）]\s*$/

/** By their exact labels; null when one is missing. */
function linkColumnKeys(columns: readonly SheetColumn[]): ProductColumnKeys | null {
  return forAllProductColumns(({ label }) => columns.find(({ name }) => name === label)?.key)
}

/** For files made by hand, whose column names may carry a note in brackets. */
export function autoProductColumns({ sheet }: Project): ProductColumnKeys | null {
  return linkColumnKeys(
    sheet.columns.map((column) => ({
      ...column,
      name: column.name.replace(TRAILING_NOTE, '').trim(),
    })),
  )
}

/** Null for a column that the sheet does not have. */
export function columnPositions(
  columnKeys: ProductColumnKeys,
  columns: readonly SheetColumn[],
): PerProductColumn<number | null> {
  return perProductColumn(({ key }) => {
    const position = columns.findIndex((column) => column.key === columnKeys[key])
    return position === -1 ? null : position
  })
}

export function cellAt({ cells }: StoredRow, position: number | null): string {
  return position === null ? '' : (cells[position] ?? '')
}

export function skusIn({ columns, rows }: LinkedSheet, columnKeys: ProductColumnKeys): Set<string> {
  const position = columnPositions(columnKeys, columns).sku
  return new Set(rows.map((row) => cellAt(row, position)))
}

/** The rows of which a label came out: a job also lists those that were not due, or not reached. */
export function printedRowIds(printLogs: readonly PrintLog[]): Set<string> {
  return new Set(
    printLogs.flatMap((log) => {
      // An older record does not tell which rows its labels were of.
      if (!log.rowQuantities) return log.submittedPieces > 0 ? log.rowIds : []
      return [...submittedPiecesByRow(log)].flatMap(([id, pieces]) => (pieces > 0 ? id : []))
    }),
  )
}
