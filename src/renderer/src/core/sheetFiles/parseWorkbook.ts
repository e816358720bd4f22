import {
  toParsedImport,
  type ImportParseOptions,
  type ParsedImport,
  type ReportFraction,
} from './parsedImport'
import { readWorkbook } from './readWorkbook'
import { worksheetRows } from './worksheetRows'

export function parseWorkbook(
  bytes: Uint8Array,
  options: ImportParseOptions,
  report?: ReportFraction,
): ParsedImport {
  report?.(0.05)
  const workbook = readWorkbook(bytes, { sheet: options.sheetName ?? 0 })
  report?.(0.6)
  const sheetName = options.sheetName ?? workbook.SheetNames[0] ?? ''
  const rows = worksheetRows(workbook, sheetName)
  report?.(0.95)
  return toParsedImport(rows, options, workbook.Sheets[sheetName]?.['!merges']?.length)
}
