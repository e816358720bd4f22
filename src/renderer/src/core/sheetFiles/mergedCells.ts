import { shownText } from './parsedImport'

interface FilledLines {
  readonly lines: string[][]
  /** A merged cell is left alone: which rows it covers is not certain. */
  readonly isUnsure: boolean
}

/**
 * Copied text is blank where a cell is merged down over several rows; only the HTML beside it tells
 * of such cells. Where that leaves a doubt they stay blank: a missing name can be seen, that of
 * another product cannot. `mayRepeat` is asked about the merged cells.
 */
export function fillMergedCells(
  lines: readonly (readonly string[])[],
  { html, rtf }: { readonly html: string; readonly rtf: string },
  mayRepeat: (row: number, column: number) => boolean,
): FilledLines {
  const filled = lines.map((line) => [...line])
  const rows = readRows(html)
  const sheetRows = html.includes('LibreOffice') ? shownRows(rtf) : rowsByHeight(rows)
  // Blank rows around the table may stand in the HTML alone.
  const rowsWithText = rows.flatMap(({ cells }, index) => {
    const cellsWithText = cells.filter(({ text }) => text !== '')
    return cellsWithText.length > 0 ? [{ index, cells: cellsWithText }] : []
  })
  const linesWithText = lines.flatMap((line, row) => {
    const texts = line.map(comparable)
    return texts.some(Boolean) ? [{ row, texts }] : []
  })
  if (sheetRows.length !== rows.length || rowsWithText.length !== linesWithText.length) {
    return { lines: filled, isUnsure: rows.some(({ cells }) => cells.some(isMerged)) }
  }

  let isUnsure = false
  let merged: { column: number; text: string; end: number; endInMarkup: number }[] = []
  for (const [at, { row, texts }] of linesWithText.entries()) {
    const { index = 0, cells = [] } = rowsWithText[at] ?? {}
    const sheetRow = sheetRows[index] ?? 0
    const isUnder = ({ end }: { end: number }) => end > sheetRow
    isUnsure ||= merged.some(
      (cell) => !isUnder(cell) && cell.endInMarkup > index && texts[cell.column] === '',
    )
    merged = merged.filter(isUnder)
    const covered = new Set(merged.map(({ column }) => column))
    const columns = findColumns(
      cells.map(({ text }) => text),
      texts.map((text, column) => (covered.has(column) ? null : text)),
    )
    if (!columns) {
      isUnsure ||= cells.some(isMerged)
      continue
    }
    const line = filled[row] ?? []
    for (const { column, text } of merged) {
      if (line[column] === '') line[column] = text
    }
    for (const [place, cell] of cells.entries()) {
      const { rowCount } = cell
      const column = columns[place] ?? -1
      const text = line[column]
      if (!isMerged(cell)) continue
      if (!text) isUnsure = true
      else if (mayRepeat(row, column))
        merged.push({ column, text, end: sheetRow + rowCount, endInMarkup: index + rowCount })
    }
  }
  return { lines: filled, isUnsure }
}

type Texts = readonly (string | null)[]

/** Hidden columns stand in the line alone: −1 for a text that may be in more than one place. */
function findColumns(texts: Texts, line: Texts): number[] | null {
  const earliest = placesInOrder(texts, line)
  const latest = placesInOrder(texts.toReversed(), line.toReversed())?.toReversed()
  if (!earliest || !latest) return null
  return earliest.map((place, at) => (place + (latest[at] ?? 0) === line.length - 1 ? place : -1))
}

function placesInOrder(texts: Texts, line: Texts): number[] | null {
  const places: number[] = []
  for (const text of texts) {
    const place = line.indexOf(text, (places.at(-1) ?? -1) + 1)
    if (place < 0) return null
    places.push(place)
  }
  return places
}

/** LibreOffice lists in its RTF all rows, those that are hidden without a height. */
function shownRows(rtf: string): number[] {
  const heights = Array.from(rtf.matchAll(/\\trrh(\d+)/g), ([, height]) => Number(height))
  return heights.flatMap((height, row) => (height > 0 ? [row] : []))
}

/** More than a merged cell can cover. */
const MANY_ROWS = 2 ** 32

/**
 * Where each row stands in the sheet. A merged cell counts the rows that a filter hides, too, and
 * the first row of one product and the second of another can look like one. Rows are known to
 * follow each other where their first cell is as high as all of them.
 */
function rowsByHeight(rows: readonly Row[]): number[] {
  const tops = [0]
  for (const { height } of rows) tops.push((tops.at(-1) ?? 0) + height)
  const lowest = rows.reduce((least, { height }) => Math.min(least, height || least), Infinity)
  let [sheetRow, knownEnd] = [0, 0]
  return rows.map(({ cells: [first] }, index) => {
    sheetRow += index < knownEnd ? 1 : MANY_ROWS
    const end = index + (first?.rowCount ?? 1)
    const height = (tops[end] ?? NaN) - (tops[index] ?? NaN)
    // Each height is rounded by itself.
    if (Math.abs(height - (first?.height ?? NaN)) < lowest / 2) knownEnd = Math.max(knownEnd, end)
    return sheetRow
  })
}

interface Row {
  /** NaN when unknown, as that of a cell. */
  readonly height: number
  readonly cells: readonly Cell[]
}
interface Cell {
  text: string
  readonly rowCount: number
  readonly height: number
}

const isMerged = ({ rowCount, text }: Cell) => rowCount > 1 && text !== ''

/** The rows of the outer table: a picture in a cell brings a table of its own. */
function readRows(html: string): Row[] {
  const rows: { height: number; cells: Cell[] }[] = []
  let depth = 0
  for (const piece of withoutComments(html).split('<')) {
    // An attribute may hold a ">", a text never.
    const textStart = piece.lastIndexOf('>') + 1
    const tag = piece.slice(0, textStart).toLowerCase()
    const name = /^\/?\w*/.exec(tag)?.[0]
    if (name === 'table') depth += 1
    if (name === '/table') depth -= 1
    const height = Number(/\bheight=["']?(\d+)/.exec(tag)?.[1])
    if (depth === 1 && name === 'tr') rows.push({ height, cells: [] })
    const cells = rows.at(-1)?.cells
    if (depth === 1 && (name === 'td' || name === 'th')) {
      const rowCount = Number(/\browspan=["']?(\d+)/.exec(tag)?.[1] ?? 1)
      cells?.push({ text: '', rowCount, height })
    }
    const cell = cells?.at(-1)
    if (cell) cell.text += piece.slice(textStart)
  }
  for (const { cells } of rows) for (const cell of cells) cell.text = comparable(cell.text)
  return rows
}

function withoutComments(html: string): string {
  const [start = '', ...others] = html.split('<!--')
  return start + others.map((part) => part.slice(part.indexOf('-->') + 3)).join('')
}

/** Programs differ in blanks and in the signs that they write by name. */
function comparable(text: string): string {
  return shownText(text.trim()).replaceAll(/&#?\w+;|[^\w\u0100-\u1fff\u2e80-\uffff]/g, '')
}
