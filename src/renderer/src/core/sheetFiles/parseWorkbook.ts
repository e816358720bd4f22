import {
  toParsedImport,
  type ImportParseOptions,
  type ParsedImport,
  type ReportFraction,
} from './parsedImport'
import { readWorkbook } from './readWorkbook'
import { worksheetRows } from './worksheetRows'

export async function parseWorkbook(
  bytes: Uint8Array,
  options: ImportParseOptions,
  report?: ReportFraction,
): Promise<ParsedImport> {
  report?.(0.05)
  const { Sheets, SheetNames } = await readWorkbook(bytes, { sheet: options.sheetName ?? 0 })
  report?.(0.6)
  const sheet = Sheets[options.sheetName ?? SheetNames[0] ?? '']
  const rows = worksheetRows(sheet)
  report?.(0.95)
  return toParsedImport(rows, options, sheet?.['!merges']?.length)
}
