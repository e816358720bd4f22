import { scene } from '@/config/scene'
import { detectDuplicates } from '@/core/quantity/duplicates'
import type { ParsedImport } from '@/core/sheetFiles/parsedImport'
import type { SheetState } from '@/stores/sheet/sheetContract'

export interface ImportReport {
  readonly fileName: string
  /** Of the sheet that received the rows. */
  readonly sheetName: string
  readonly importedRows: number
  readonly totalColumns: number
  readonly matchedColumns: number
  readonly newColumns: number
  readonly notices: readonly string[]
  readonly hasMarkedRows: boolean
}

/** On the sheet as the import left it. */
export function createImportReport(
  fileName: string,
  { columns, rows, warnings }: ParsedImport,
  sheet: Pick<SheetState, 'name' | 'columns' | 'rows' | 'printConfig' | 'lastImportResult'>,
): ImportReport {
  const match = sheet.lastImportResult?.columnMatch
  const { barcodeColumnKey } = sheet.printConfig
  const barcodeColumn = sheet.columns.findIndex(({ key }) => key === barcodeColumnKey)
  const { groups, markedRowIndexes } = detectDuplicates(
    sheet.rows,
    barcodeColumn < 0 ? null : barcodeColumn,
  )
  const duplicateNotice = scene.importExcel.reportDuplicate(groups.size, markedRowIndexes.size)
  return {
    fileName,
    sheetName: sheet.name,
    importedRows: rows.length,
    totalColumns: columns.length,
    matchedColumns: match?.mapping.filter((entry) => entry.existingIndex !== null).length ?? 0,
    newColumns: match?.newColumns.length ?? 0,
    notices: [
      ...(groups.size > 0 ? [duplicateNotice] : []),
      ...warnings.map(({ detail }) => detail),
    ],
    hasMarkedRows: markedRowIndexes.size > 0,
  }
}
