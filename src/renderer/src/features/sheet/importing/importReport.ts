import { scene } from '@/config/scene'
import type { EmptyRows } from '@/core/printJobs/emptyRows'
import { detectDuplicates } from '@/core/quantity/duplicates'
import { rowNumberOf } from '@/core/quantity/printRange'
import { calculateRowQuantity } from '@/core/quantity/rowCount'
import { positionsFrom } from '@/core/sheet/data/positions'
import type { ParsedImport } from '@/core/sheetFiles/parsedImport'
import type { SheetActions, SheetState } from '@/stores/sheet/sheetContract'

export interface ImportReport {
  readonly fileName: string
  /** The name of the sheet that received the rows. */
  readonly sheetName: string
  readonly importedRows: number
  readonly totalColumns: number
  readonly matchedColumns: number
  readonly newColumns: number
  readonly notices: readonly string[]
  readonly hasMarkedRows: boolean
}

/** On the sheet as the import left it, with those of its rows that would print empty labels. */
export function createImportReport(
  fileName: string,
  { columns, rows, hiddenRows, warnings }: ParsedImport,
  {
    empty,
    lacking,
    rangeNotice,
  }: {
    empty: EmptyRows | null
    /** The columns that labels print and the file does not have. */
    lacking: readonly string[]
    /** What prints beside the imported rows, or not all of them. */
    rangeNotice: string | null
  },
  sheet: Pick<
    SheetState,
    'name' | 'columns' | 'rows' | 'printConfig' | 'qtyColumnIndex' | 'lastImportResult'
  > &
    Pick<SheetActions, 'isPrinted'>,
): ImportReport {
  const match = sheet.lastImportResult?.columnMatch
  const { barcodeColumnKey } = sheet.printConfig
  const barcodeColumn = sheet.columns.findIndex(({ key }) => key === barcodeColumnKey)
  const { groups, markedRowIndexes } = detectDuplicates(
    sheet.rows,
    barcodeColumn < 0 ? null : barcodeColumn,
  )
  const duplicateNotice = scene.importExcel.reportDuplicate(groups.size, markedRowIndexes.size)
  const firstImported = sheet.rows.length - rows.length
  const hidden = hiddenRows.filter((index) => sheet.isPrinted(firstImported + index)).length
  // The reason for whatever else is wrong then.
  const missingHeader = warnings.find(({ kind }) => kind === 'missing-header')
  return {
    fileName,
    sheetName: sheet.name,
    importedRows: rows.length,
    totalColumns: columns.length,
    matchedColumns: match?.mapping.filter((entry) => entry.existingIndex !== null).length ?? 0,
    newColumns: match?.newColumns.length ?? 0,
    notices: [
      ...(rangeNotice ? [rangeNotice] : []),
      ...(hidden > 0 ? [scene.importExcel.hiddenRows(hidden)] : []),
      ...(missingHeader ? [missingHeader.detail] : []),
      ...(lacking.length > 0 ? [scene.importExcel.reportLacking(lacking)] : []),
      ...(empty ? [scene.controlBar.emptyRows(empty)] : []),
      ...quantityNotices(sheet, rows.length),
      ...(groups.size > 0 ? [duplicateNotice] : []),
      ...warnings.flatMap((warning) => (warning === missingHeader ? [] : warning.detail)),
    ],
    hasMarkedRows: markedRowIndexes.size > 0,
  }
}

/** Labels that are missing matter more than any other finding. */
function quantityNotices(
  {
    rows,
    qtyColumnIndex,
    lastImportResult,
  }: Pick<SheetState, 'rows' | 'qtyColumnIndex' | 'lastImportResult'>,
  importedCount: number,
): string[] {
  const firstImported = rows.length - importedCount
  const unreadable = rows.flatMap((row, rowIndex) =>
    rowIndex >= firstImported && calculateRowQuantity(row, qtyColumnIndex).abnormal ? rowIndex : [],
  )
  const blank = rowsWithoutQuantities(rows, qtyColumnIndex, firstImported)
  return [
    ...(lastImportResult?.lostQtyColumn ? [scene.importExcel.reportQtyColumnLost] : []),
    ...noticeOf(unreadable, scene.importExcel.reportUnreadable),
    ...noticeOf(blank, scene.importExcel.reportWithoutQuantity),
  ]
}

function noticeOf(
  [first, ...others]: readonly number[],
  textFor: (rowCount: number, firstRow: number) => string,
): string[] {
  return first === undefined ? [] : [textFor(others.length + 1, rowNumberOf(first))]
}

/**
 * Of the rows that were there and of the imported ones, those that have no quantity at all: one
 * side does not know the other's quantity column. A single blank one is a row that nobody wants.
 */
function rowsWithoutQuantities(
  rows: SheetState['rows'],
  qtyColumnIndex: number | null,
  firstImported: number,
): number[] {
  if (qtyColumnIndex === null) return []
  const isBlank = (rowIndex: number) => !rows[rowIndex]?.cells[qtyColumnIndex]?.trim()
  const sides = [
    positionsFrom(0, firstImported),
    positionsFrom(firstImported, rows.length - firstImported),
  ]
  return sides.filter((rowIndexes) => rowIndexes.every(isBlank)).flat()
}
