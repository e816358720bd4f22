const QUOTE = '"'

/** Cells joined by tabs, rows by line breaks, as spreadsheet programs write and read them. */
export function toTSV(matrix: readonly (readonly string[])[]): string {
  return matrix.map((row) => row.map((cell) => cellText(cell, row.length)).join('\t')).join('\r\n')
}

/** An empty cell alone in its row is quoted: readers take a blank line at the end for none. */
function cellText(cell: string, rowLength: number): string {
  const needsQuotes = /[\t\r\n"]/.test(cell) || (cell === '' && rowLength === 1)
  return needsQuotes ? QUOTE + cell.replaceAll(QUOTE, QUOTE + QUOTE) + QUOTE : cell
}

interface ReadCell {
  readonly text: string
  /** Where its tab, its line break or the end of the text stands. */
  readonly end: number
  readonly isQuoted: boolean
}

/** Rows may differ in length; blank lines at the end are no rows. */
export function fromTSV(text: string): string[][] {
  const rows: string[][] = []
  let filledRows = 0
  let row: string[] = []
  let at = 0
  for (;;) {
    const cell = quotedCell(text, at) ?? plainCell(text, at)
    row.push(cell.text)
    if (text[cell.end] === '\t') {
      at = cell.end + 1
      continue
    }
    rows.push(row)
    if (cell.isQuoted || row.length > 1 || cell.text !== '') filledRows = rows.length
    if (cell.end === text.length) return rows.slice(0, filledRows)
    row = []
    at = text.indexOf('\n', cell.end) + 1
  }
}

/** Null when the cell merely begins with a quote, as in 5" or "a" b. */
function quotedCell(text: string, start: number): ReadCell | null {
  if (text[start] !== QUOTE) return null
  let close = text.indexOf(QUOTE, start + 1)
  while (close >= 0 && text[close + 1] === QUOTE) close = text.indexOf(QUOTE, close + 2)
  const end = close + 1
  if (close < 0 || !endsCell(text, end)) return null
  const inner = text.slice(start + 1, close)
  return { text: inner.replaceAll(QUOTE + QUOTE, QUOTE), end, isQuoted: true }
}

function endsCell(text: string, at: number): boolean {
  return at === text.length || text[at] === '\t' || text[at] === '\n' || text.startsWith('\r\n', at)
}

function plainCell(text: string, start: number): ReadCell {
  const separator = /[\t\n]/g
  separator.lastIndex = start
  const found = separator.exec(text)?.index ?? text.length
  const hasReturn = text[found] === '\n' && found > start && text[found - 1] === '\r'
  const end = hasReturn ? found - 1 : found
  return { text: text.slice(start, end), end, isQuoted: false }
}
