/*
 * Turns the bytes of a file into rows, either all of one sheet for the import or the first few of
 * each sheet for a preview. The ending of the file name alone picks the path: `.csv` is decoded
 * and split as text, anything else goes to the workbook reader. Both exported functions are async,
 * so what a reader throws reaches the caller as a rejection.
 */
import { toLength } from '../sheet/data/storedRow'
import { detectCsvDelimiter } from './csvDelimiter'
import { decodeText } from './decodeText'
import { parseDelimited, type DelimitedOptions } from './parseDelimited'
import {
  shownText,
  toParsedImport,
  type ImportParseOptions,
  type ParsedImport,
  type ReportFraction,
} from './parsedImport'
import { readWorkbook } from './readWorkbook'
import { hiddenOf, worksheetRows } from './worksheetRows'

export interface ImportFile {
  readonly fileName: string
  readonly bytes: Uint8Array
}

export interface ImportSheetPreview {
  /** A CSV file's is its file name. */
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
  report?.(0.05)
  if (isCsv(fileName)) {
    // A parser fraction of 0.5 is reported as 0.475, so the bar goes on from the 0.05 above.
    const onProgress: ReportFraction = (fraction) => report?.(0.05 + 0.85 * fraction)
    return toParsedImport(readCsv(bytes, { onProgress }), options)
  }
  // With no sheet chosen, 0 is asked for here and the first name is taken below; both must mean
  // the same sheet.
  const workbook = readWorkbook(bytes, { sheet: options.sheetName ?? 0 })
  report?.(0.6)
  const sheetName = options.sheetName ?? workbook.SheetNames[0] ?? ''
  const rows = worksheetRows(workbook, sheetName, options.firstRowIsHeader)
  report?.(0.95)
  const mergedAreaCount = workbook.Sheets[sheetName]?.['!merges']?.length
  return toParsedImport(rows, options, mergedAreaCount, hiddenOf(rows, workbook, sheetName))
}

/** The first rows of every sheet. Rejects when the bytes cannot be read. */
export async function previewImportSheets({
  bytes,
  fileName,
}: ImportFile): Promise<ImportSheetPreview[]> {
  if (isCsv(fileName)) {
    const rows = readCsv(bytes, { limit: PREVIEW_ROWS }).map((row) => row.map(shownText))
    return [{ name: fileName, rows }]
  }
  // Only the first sheet decides whether the whole workbook is read again without a limit.
  const sheets = previewWorkbook(bytes, PREVIEW_ROWS)
  // A table may begin further down, below a picture.
  return sheets[0]?.rows.length === 0 ? previewWorkbook(bytes) : sheets
}

function readCsv(bytes: Uint8Array, options: DelimitedOptions): string[][] {
  const text = decodeText(bytes)
  return text === '' ? [] : parseDelimited(text, detectCsvDelimiter(text), options)
}

function previewWorkbook(bytes: Uint8Array, rowLimit?: number): ImportSheetPreview[] {
  const workbook = readWorkbook(bytes, { rowLimit })
  return workbook.SheetNames.map((name) => {
    // Cut here too, because the second reading has no row limit.
    const rows = worksheetRows(workbook, name).slice(0, PREVIEW_ROWS)
    // Rows of 3 and 5 cells give 5. Without rows this is -Infinity, which is never used.
    const width = Math.max(...rows.map(({ length }) => length))
    return { name, rows: rows.map((row) => toLength(row.map(shownText), width)) }
  })
}

function isCsv(fileName: string): boolean {
  return /\.csv$/i.test(fileName)
}
