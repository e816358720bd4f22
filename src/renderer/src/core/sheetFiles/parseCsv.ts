/*
 * Reads delimited text, either whole for the import or just its first rows for a preview. The
 * bytes are decoded first, because the delimiter is detected in the text.
 */
import { detectCsvDelimiter } from './csvDelimiter'
import { decodeText } from './decodeText'
import {
  toParsedImport,
  type ImportParseOptions,
  type ParsedImport,
  type ReportFraction,
} from './parsedImport'
import { parseDelimited } from './parseDelimited'

export function parseCsv(
  bytes: Uint8Array,
  options: ImportParseOptions,
  report?: ReportFraction,
): ParsedImport {
  const text = decodeText(bytes)
  report?.(0.05)
  const rows = parseDelimited(text, detectCsvDelimiter(text), {
    // A fraction of 0.5 is reported as 0.475.
    onProgress: (fraction) => report?.(0.05 + 0.85 * fraction),
  })
  report?.(0.9)
  return toParsedImport(rows, options)
}

export function csvPreview(bytes: Uint8Array, rowCount: number): string[][] {
  const text = decodeText(bytes)
  if (text === '') return []
  return parseDelimited(text, detectCsvDelimiter(text), { limit: rowCount })
}
