import { findColumnIndexByName } from '@/core/document/columnBinding'
import type { PrintConfig, SheetColumn } from '@/core/document/records'
import { FIND_COLUMN, type ColumnChoice } from '@/core/quantity/columnRules'

type Column = Pick<SheetColumn, 'key' | 'name'>

/** Columns, and which of them printing uses. */
export interface PrintedSheet {
  readonly columns: readonly Column[]
  readonly printConfig: Readonly<Pick<PrintConfig, ColumnChoice>>
}

/**
 * The column that continues the choice made in one of `sheets`, the nearest first. The choice of
 * none stays where there was a column to choose. Without any choice an import's rules decide.
 */
export function proposedColumn(
  choice: ColumnChoice,
  [nearest, ...others]: readonly PrintedSheet[],
  columns: readonly Column[],
): string | null {
  if (!nearest) return FIND_COLUMN[choice](columns)
  const chosenKey = nearest.printConfig[choice]
  if (chosenKey === null && proposedColumn(choice, others, nearest.columns) !== null) return null
  const chosen = nearest.columns.find(({ key }) => key === chosenKey)
  const index = chosen
    ? findColumnIndexByName(columns, { columnKey: chosen.key, columnName: chosen.name })
    : -1
  return columns[index]?.key ?? proposedColumn(choice, others, columns)
}
