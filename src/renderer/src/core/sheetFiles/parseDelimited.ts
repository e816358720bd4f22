import { isBlankRow, type ReportFraction } from './parsedImport'

export interface DelimitedOptions {
  /** Reading stops after so many rows. */
  readonly limit?: number
  readonly nonBlankOnly?: boolean
  readonly onProgress?: ReportFraction
}

const PROGRESS_STEP_CHARS = 256 * 1024

/** Rows of texts, as long as each line has them. */
export function parseDelimited(
  text: string,
  delimiter: string,
  { limit = Infinity, nonBlankOnly = false, onProgress }: DelimitedOptions = {},
): string[][] {
  const rows: string[][] = []
  let row: string[] = []
  let field = ''
  let isQuoting = false
  let nextReportAt = PROGRESS_STEP_CHARS

  function endField(): void {
    row.push(field)
    field = ''
  }

  function endRow(): void {
    endField()
    if (!nonBlankOnly || !isBlankRow(row)) rows.push(row)
    row = []
  }

  for (let at = 0; at < text.length; at++) {
    if (at >= nextReportAt) {
      onProgress?.(at / text.length)
      nextReportAt += PROGRESS_STEP_CHARS
    }
    const char = text.charAt(at)
    if (char === '"' && isQuoting && text[at + 1] === '"') {
      field += char
      at++
    } else if (char === '"' && (isQuoting || field === '')) {
      isQuoting = !isQuoting
    } else if (!isQuoting && char === delimiter) {
      endField()
    } else if (!isQuoting && (char === '\n' || char === '\r')) {
      if (char === '\r' && text[at + 1] === '\n') at++
      endRow()
      if (rows.length >= limit) return rows
    } else {
      const end = runEnd(text, at, isQuoting ? '' : delimiter)
      field += text.slice(at, end)
      at = end - 1
    }
  }
  if (field !== '' || row.length > 0 || rows.length === 0) endRow()
  return rows
}

/** Where the next character with a meaning stands; the one at the start is taken as plain text. */
function runEnd(text: string, start: number, delimiter: string): number {
  let end = start + 1
  while (end < text.length && !isSpecial(text.charAt(end), delimiter)) end++
  return end
}

function isSpecial(char: string, delimiter: string): boolean {
  return char === '"' || char === '\n' || char === '\r' || char === delimiter
}
