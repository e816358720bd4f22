import { toLength } from '../sheet/data/storedRow'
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

/** Rejects when the bytes cannot be read. */
export async function parseImportFile(
  { bytes, fileName }: ImportFile,
  options: ImportParseOptions,
  report?: ReportFraction,
): Promise<ParsedImport> {
  return isCsv(fileName) ? parseCsv(bytes, options, report) : parseWorkbook(bytes, options, report)
}

/** The first rows of every sheet. Rejects when the bytes cannot be read. */
export async function previewImportSheets({
  bytes,
  fileName,
}: ImportFile): Promise<ImportSheetPreview[]> {
  if (isCsv(fileName)) return [{ name: fileName, rows: csvPreview(bytes, PREVIEW_ROWS) }]
  const workbook = readWorkbook(bytes, { rowLimit: PREVIEW_ROWS })
  return workbook.SheetNames.map((name) => ({
    name,
    rows: equallyLong(worksheetRows(workbook, name).slice(0, PREVIEW_ROWS)),
  }))
}

function equallyLong(rows: readonly (readonly string[])[]): string[][] {
  const width = Math.max(...rows.map(({ length }) => length))
  return rows.map((row) => toLength(row, width))
}

function isCsv(fileName: string): boolean {
  return /\.csv$/i.test(fileName)
}
