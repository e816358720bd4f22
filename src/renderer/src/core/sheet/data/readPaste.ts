import { appConfig } from '@/config/appConfig'
import type { SheetColumn } from '@/core/document/records'
import { saysNothing } from '@/core/rendering/hiddenEnds'
import type { CellPosition, CellRange } from '@/core/sheet/cellRange'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { makeColumns } from './columns'
import { isBlankSheet } from './isBlankSheet'
import { counterparts } from './matchColumns'
import { positionsFrom } from './positions'
import { resolvePrintConfig, type ImportMode, type ImportState } from './prepareImport'
import { toLength } from './storedRow'

type Lines = readonly (readonly string[])[]

export interface PasteSheet extends ImportState {
  /** Those that filters leave in view. */
  readonly shownRows: readonly number[]
  /** Whether all labels that the sheet asks for are out. */
  readonly isAllOut: () => boolean
  /** A part of it was copied with its headers, which is no new table. */
  readonly isOwnPart?: boolean
}

/** What copied lines are in the place where they are pasted. All but cells begin with their headers. */
export type PastedBlock = { readonly lines: Lines; readonly ignoredColumns: number } & (
  | { readonly kind: ImportMode }
  | OwnRows
  | { readonly kind: 'columns'; readonly start: CellPosition }
  /** A tick that other products lack was that of the rows before them. */
  | { readonly kind: 'cells'; readonly start: CellPosition; readonly areOtherProducts: boolean }
)

/** The sheet gets its rows back: corrected, or ordered again. */
export interface OwnRows {
  readonly kind: 'ownRows'
  readonly rowIndexes: readonly number[]
  /** The products of a new order. */
  readonly orderedRows: ReadonlySet<number> | null
}

/** Answers the copied lines with merged cells repeated in the rows that they cover. */
type RepeatMerged = (mayRepeat: (line: number, column: number) => boolean) => Lines

/**
 * A single value fills the range; a block begins at its first cell, and in a sheet without any text
 * at the first of all.
 */
export function readPaste(
  copied: Lines,
  { startRow, startCol, endRow, endCol }: CellRange,
  sheet: PasteSheet,
  repeatMerged: RepeatMerged = () => copied,
): PastedBlock {
  const place = { row: startRow, col: startCol }
  if (copied.length === 1 && copied[0]?.length === 1) {
    const line = Array<string>(endCol - startCol + 1).fill(copied[0][0] ?? '')
    return cellsAt(place, Array<string[]>(endRow - startRow + 1).fill(line), sheet)
  }
  const start = isBlankSheet(sheet) ? { row: 0, col: 0 } : place
  const { kind, headerLine } = findHeaders(copied, start, sheet)
  const quantityColumn = quantityColumnOf(copied[headerLine], start, sheet)
  const lines = repeatMerged((line, column) => line > headerLine && column !== quantityColumn)
  if (kind === 'cells') return cellsAt(start, lines, sheet)
  const named = lines.slice(headerLine)
  if (kind === 'columns') return columnsAt(start.col, named, sheet)
  const table = withRoom(named.filter(isFilled), sheet)
  const ownRows = kind === 'overwrite' ? findOwnRows(table.lines, start.row, sheet) : null
  const isPart = sheet.isOwnPart && kind === 'overwrite' && !ownRows
  if (!isPart) return { ...(ownRows ?? { kind }), ...table }
  // Below the names it is cells like any others, also its headers.
  return start.row > 0 ? cellsAt(start, lines, sheet) : columnsAt(start.col, lines, sheet)
}

const isFilled = (line: readonly string[]) => !isBlankRow(line)

interface FoundHeaders {
  readonly kind: ImportMode | 'columns' | 'cells'
  /** -1 without headers. */
  readonly headerLine: number
}

/** Two of the sheet's headers begin a table: no product is called like two columns. */
function findHeaders(
  copied: Lines,
  { row, col }: CellPosition,
  { columns, shownRows, isOwnPart }: PasteSheet,
): FoundHeaders {
  const names = columns.map(({ name }) => name.trim())
  const known = new Set(names.filter(Boolean))
  const isNamed = (line: readonly string[]) =>
    new Set(line.map((text) => text.trim()).filter((text) => known.has(text))).size > 1
  const counts = copied.map((line) => line.filter(Boolean).length)
  const most = counts.reduce((highest, count) => Math.max(highest, count), 0)
  const namedLine = copied.findIndex(isNamed)
  const isAbove = (line: readonly string[], index: number) =>
    (counts[index] ?? 0) * 2 <= (counts[namedLine] ?? 0) ||
    line.some((text) => /[:：]\s*$/.test(text))
  const isFound = namedLine >= 0 && copied.slice(0, namedLine).every(isAbove)
  // A title, or a customer and a date, leave most of their line empty.
  const headerLine = isFound ? namedLine : counts.findIndex((count) => count * 2 > most)

  const headers = copied[headerLine] ?? []
  const isLong = counts.slice(headerLine).filter(Boolean).length > 1
  const isTable = isLong && (most > 1 || names.length < 2)
  if (row > 0) {
    if (!isTable || !isNamed(headers)) return { kind: 'cells', headerLine: -1 }
    if (row > shownRows.length) return { kind: 'append', headerLine }
    const isInPlace = headers.every((text, index) => text.trim() === (names[col + index] ?? ''))
    if (isOwnPart && !isInPlace) return { kind: 'cells', headerLine: -1 }
    return { kind: col > 0 && isInPlace ? 'columns' : 'overwrite', headerLine }
  }
  const isBesideOthers =
    known.size > 0 &&
    !isNamed(headers) &&
    !copied.some((line) => line.some((text, index) => text && names[index]))
  const isWhole = isTable && col === 0 && !isBesideOthers
  return isWhole ? { kind: 'overwrite', headerLine } : { kind: 'columns', headerLine: 0 }
}

/** Of merged quantities only the first counts. */
function quantityColumnOf(
  headers: readonly string[] | undefined,
  { col }: CellPosition,
  sheet: PasteSheet,
): number {
  const isQuantity = ({ key }: SheetColumn) => key === printConfig.qtyColumnKey
  const made = makeColumns(headers ?? [])
  const printConfig = headers
    ? resolvePrintConfig(sheet, made, counterparts(sheet.columns, made))
    : sheet.printConfig
  return headers ? made.findIndex(isQuantity) : sheet.columns.findIndex(isQuantity) - col
}

function columnsAt(col: number, lines: Lines, sheet: PasteSheet): PastedBlock {
  return { kind: 'columns', start: { row: 0, col }, ...withRoom(lines, sheet, col) }
}

function cellsAt(start: CellPosition, lines: Lines, sheet: PasteSheet): PastedBlock {
  const { columns } = sheet
  if (start.col >= columns.length) {
    return { kind: 'cells', start, areOtherProducts: false, ...withRoom(lines, sheet, start.col) }
  }
  const width = lines.reduce((widest, line) => Math.max(widest, line.length), 0)
  const areOtherProducts = start.col === 0 && width >= Math.min(2, columns.length)
  return {
    kind: 'cells',
    start,
    areOtherProducts,
    ...cut(lines, width, columns.length - start.col),
  }
}

/** Blank columns at the end are none, and each new one costs a cell in every row. */
function withRoom(lines: Lines, { columns, rows }: PasteSheet, col = 0) {
  const ends = lines.map((line) => line.findLastIndex((text) => text !== '') + 1)
  const width = ends.reduce((widest, end) => Math.max(widest, end), 0)
  const mostColumns = Math.floor(appConfig.maxPaddedCells / (rows.length + lines.length))
  return cut(lines, width, Math.max(columns.length - col, mostColumns))
}

function cut(lines: Lines, width: number, room: number) {
  const columnCount = Math.min(width, room)
  return {
    lines: lines.map((line) => toLength(line, columnCount)),
    ignoredColumns: width - columnCount,
  }
}

/** In which columns copied lines differ from the rows in these places. */
export function changedColumns(
  lines: Lines,
  places: readonly number[],
  rows: PasteSheet['rows'],
): number[] {
  return positionsFrom(0, lines[0]?.length ?? 0).filter((column) =>
    lines.some((cells, line) => rows[places[line] ?? -1]?.cells[column] !== cells[column]),
  )
}

/**
 * Where a table only corrects rows of the sheet: the same codes below the same headers. Without codes
 * the first column names the products, and two others may differ, as quantities and prices do.
 */
function findOwnRows(
  [headers = [], ...lines]: Lines,
  firstRow: number,
  { columns, rows, printConfig, shownRows, isAllOut }: PasteSheet,
): OwnRows | null {
  if (!headers.every((name, index) => name === columns[index]?.name)) return null
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const hasCodes = lines.some((cells) => cells[codeColumn])
  const isOwn = (places: readonly number[]) => {
    if (places.length !== lines.length) return false
    const corrected = changedColumns(lines, places, rows)
    if (hasCodes) return !corrected.includes(codeColumn)
    return !corrected.includes(0) && corrected.length < 3
  }
  const named = columns.flatMap(({ key }, column) =>
    column === codeColumn || key === printConfig.qtyColumnKey ? [] : column,
  )
  // The word of a sum line may stand among the codes.
  const isProduct = (rowIndex: number) => {
    const says = (column: number) => !saysNothing(rows[rowIndex]?.cells[column] ?? '')
    return says(codeColumn) && (named.length === 0 || named.some(says))
  }
  const filled = (places: readonly number[]) =>
    places.filter((rowIndex) => isFilled(rows[rowIndex]?.cells ?? []))
  const all = filled(positionsFrom(0, rows.length))
  if (isOwn(all)) {
    const orderedRows = isAllOut() ? new Set(all.filter(isProduct)) : null
    return { kind: 'ownRows', rowIndexes: all, orderedRows }
  }
  // An order that came in below others is corrected where it stands.
  const pasted =
    firstRow > 1 ? shownRows.slice(firstRow - 1, firstRow - 1 + lines.length) : shownRows
  const shown = filled(pasted)
  return isOwn(shown) ? { kind: 'ownRows', rowIndexes: shown, orderedRows: null } : null
}
