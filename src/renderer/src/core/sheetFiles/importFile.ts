import { csvPreview, parseCsv } from './parseCsv'
import type { ImportParseOptions, ParsedImport, ReportFraction } from './parsedImport'
import { parseWorkbook } from './parseWorkbook'
import { readWorkbook } from './readWorkbook'
import { worksheetRows } from './worksheetRows'

export interface ImportFile {
  readonly fileName: string
  readonly bytes: Uint8Array
}

export interface ImportSheetPreview {
  /** Of a CSV file its file name. */
  readonly name: string
  readonly rows: readonly (readonly string[])[]
}

const PREVIEW_ROWS = 5

/** Throws when the bytes cannot be read. */
export function parseImportFile(
  { bytes, fileName }: ImportFile,
  options: ImportParseOptions,
  report?: ReportFraction,
): ParsedImport {
  return isCsv(fileName) ? parseCsv(bytes, options, report) : parseWorkbook(bytes, options, report)
}

/** The first rows of every sheet. Throws when the bytes cannot be read. */
export function previewImportSheets({ bytes, fileName }: ImportFile): ImportSheetPreview[] {
  if (isCsv(fileName)) return [{ name: fileName, rows: csvPreview(bytes, PREVIEW_ROWS) }]
  const { Sheets, SheetNames } = readWorkbook(bytes, { rowLimit: PREVIEW_ROWS })
  return SheetNames.map((name) => ({
    name,
    rows: worksheetRows(Sheets[name]).slice(0, PREVIEW_ROWS),
  }))
}

function isCsv(fileName: string): boolean {
  return /\.csv$/i.test(fileName)
}
