import { toLength } from '../sheet/data/storedRow'
import { csvPreview, parseCsv } from './parseCsv'
import {
  shownText,
  type ImportParseOptions,
  type ParsedImport,
  type ReportFraction,
} from './parsedImport'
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
  if (isCsv(fileName)) {
    const rows = csvPreview(bytes, PREVIEW_ROWS).map((row) => row.map(shownText))
    return [{ name: fileName, rows }]
  }
  const sheets = previewWorkbook(bytes, PREVIEW_ROWS)
  // A table may begin further down, below a picture.
  return sheets[0]?.rows.length === 0 ? previewWorkbook(bytes) : sheets
}

function previewWorkbook(bytes: Uint8Array, rowLimit?: number): ImportSheetPreview[] {
  const workbook = readWorkbook(bytes, { rowLimit })
  return workbook.SheetNames.map((name) => {
    const rows = worksheetRows(workbook, name).slice(0, PREVIEW_ROWS)
    const width = Math.max(...rows.map(({ length }) => length))
    return { name, rows: rows.map((row) => toLength(row.map(shownText), width)) }
  })
}

function isCsv(fileName: string): boolean {
  return /\.csv$/i.test(fileName)
}
