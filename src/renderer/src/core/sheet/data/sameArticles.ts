import type { PrintConfig, SheetColumn } from '@/core/document/records'
import type { ColumnChoice } from '@/core/quantity/columnRules'
import type { ColumnPositions } from './matchColumns'

interface ArticleRow {
  readonly id: string
  readonly cells: readonly string[]
  /** The table that it came with, counted from the first one. */
  readonly table?: unknown
}

interface ArticleTable {
  readonly columns: readonly Pick<SheetColumn, 'key'>[]
  readonly rows: readonly ArticleRow[]
  readonly printConfig: Pick<PrintConfig, 'qtyColumnKey' | 'barcodeColumnKey'>
}

interface TableNow extends ArticleTable {
  /** Its ids are those of articles. A paste leaves them at their places. */
  readonly hasArticleIds?: boolean
}

interface TableBefore extends ArticleTable {
  readonly recordedRows?: RecordedRows
}

/** Those that print records name, and by row the quantity that was printed of its last order. */
export type RecordedRows = Pick<ReadonlyMap<string, string>, 'has' | 'get'>

/** What a row is known by. A blank text is no clue. */
type Clue = (row: ArticleRow, rowIndex: number) => string

/** Whether so many rows that share a clue are those of before, in their order. */
type Pairing = (count: number, countBefore: number) => boolean

const single: Pairing = (count, countBefore) => count === 1 && countBefore === 1
const anyCount: Pairing = () => true
/** Sizes and colours may share a code, which does not tell which of them is the one more. */
const sameCount: Pairing = (count, countBefore) => count === countBefore

/**
 * For each row of a table the position of the same article in the table before, or null for a new
 * one. Tables are sorted, retyped and brought in anew: an article is known by its cells but the
 * quantity, else by its barcode, else by the row's id together with a text that only this row had.
 * Rows that are alike stay in their order. Where a table was added below the one that it corrects,
 * an article is known by the row that has its labels.
 */
export function sameArticles(
  before: TableBefore,
  now: TableNow,
  positionsBefore: ColumnPositions,
): (number | null)[] {
  const found = Array<number | null>(now.rows.length).fill(null)
  const isTaken = new Uint8Array(before.rows.length)
  const hasSeveralTables = new Set(before.rows.map(({ table }) => table)).size > 1
  let known = 0
  const isDone = () => known === now.rows.length || known === before.rows.length

  /** Each clue is for the rows that those before it have left. */
  function follow([clueBefore, clueNow]: readonly [Clue, Clue], isPaired: Pairing): void {
    if (isDone()) return
    const left = placesByClue(before.rows, clueBefore, (index) => !isTaken[index])
    const open = placesByClue(now.rows, clueNow, (index) => found[index] === null)
    for (const [clue, places] of open) {
      const candidates = left.get(clue) ?? []
      if (!isPaired(places.length, candidates.length)) continue
      places.slice(0, candidates.length).forEach((place, order) => {
        const position = candidates[order]!
        found[place] = position
        isTaken[position] = 1
        known += 1
      })
    }
  }

  /** Rows of other tables that list the same, beyond as many as there are now. */
  function passOver([clueBefore, clueNow]: readonly [Clue, Clue]): void {
    if (!hasSeveralTables || isDone()) return
    const open = placesByClue(now.rows, clueNow, (index) => found[index] === null)
    const left = placesByClue(before.rows, clueBefore, (index) => !isTaken[index])
    for (const [clue, places] of left) {
      for (const place of listedAgain(before, places, open.get(clue)?.length ?? 1))
        isTaken[place] = 1
    }
  }

  const shared = sharedColumns(before, now, positionsBefore)
  const texts = [
    textsOf(
      before.rows,
      shared.map(({ position }) => position),
    ),
    textsOf(
      now.rows,
      shared.map(({ index }) => index),
    ),
  ] as const
  const cellsOf = (choice: ColumnChoice) =>
    [cellClue(indexOf(choice, before)), cellClue(indexOf(choice, now))] as const
  const [quantities, barcodes] = [cellsOf('qtyColumnKey'), cellsOf('barcodeColumnKey')]
  const printed = [
    ({ id }: ArticleRow) => before.recordedRows?.get(id) ?? '',
    quantities[1],
  ] as const
  const ids = [idOf, idOf] as const
  // The row of a corrected table may have taken over the id of one that still stands above it.
  if (now.hasArticleIds) for (const clue of [barcodes, texts]) follow(both(clue, ids), single)
  passOver(texts)
  // Nearly all rows are found at once.
  follow(texts, single)
  // What a cell asks for may have been cleared, or cut to what was left.
  for (const clue of [printed, quantities]) follow(both(texts, clue), anyCount)
  follow(texts, anyCount)
  passOver(barcodes)
  follow(both(barcodes, ids), single)
  follow(barcodes, sameCount)
  // An id alone may be that of the place in which another article stood.
  for (const { position, index } of shared) {
    if (isDone()) break
    follow(both([ownCellClue(before.rows, position), cellClue(index)], ids), single)
  }
  return found
}

/** Whole tables stay until there are enough: the newest that has labels first, else the oldest. */
function listedAgain(
  { rows, recordedRows }: TableBefore,
  places: readonly number[],
  wanted: number,
): number[] {
  if (places.length <= wanted) return []
  /** Rows that were typed have none. */
  const tableOf = (place: number) => {
    const table = rows[place]?.table
    return typeof table === 'number' ? table + 1 : 0
  }
  const recorded = places.filter((place) => recordedRows?.has(rows[place]?.id ?? ''))
  const recordedTables = new Set(recorded.map(tableOf))
  const rankOf = (table: number) => (recordedTables.has(table) ? table + 1 : -table)
  let kept = 0
  return [...new Set(places.map(tableOf))]
    .toSorted((one, other) => rankOf(other) - rankOf(one))
    .flatMap((table) => {
      const ofTable = places.filter((place) => tableOf(place) === table)
      if (kept >= wanted) return ofTable
      kept += ofTable.length
      return []
    })
}

function indexOf(choice: ColumnChoice, { columns, printConfig }: ArticleTable): number {
  return columns.findIndex(({ key }) => key === printConfig[choice])
}

const idOf: Clue = ({ id }) => id

function cellClue(columnIndex: number): Clue {
  return ({ cells }) => cells[columnIndex]?.trim() ?? ''
}

/** Blank where another row says the same. */
function ownCellClue(rows: readonly ArticleRow[], columnIndex: number): Clue {
  const clueOf = cellClue(columnIndex)
  const places = placesByClue(rows, clueOf, () => true)
  return (row, rowIndex) => {
    const text = clueOf(row, rowIndex)
    return places.get(text)?.length === 1 ? text : ''
  }
}

function both(first: readonly [Clue, Clue], second: readonly [Clue, Clue]): readonly [Clue, Clue] {
  const joined = (side: 0 | 1): Clue => {
    const [one, other] = [first[side], second[side]]
    return (row, rowIndex) => {
      const text = one(row, rowIndex)
      return text && `${text}\0${other(row, rowIndex)}`
    }
  }
  return [joined(0), joined(1)]
}

/** The columns that both tables have, but for the quantities. */
function sharedColumns(before: ArticleTable, now: ArticleTable, positionsBefore: ColumnPositions) {
  const [qtyBefore, qtyNow] = [indexOf('qtyColumnKey', before), indexOf('qtyColumnKey', now)]
  return positionsBefore.flatMap((position, index) =>
    position === null || position === qtyBefore || index === qtyNow ? [] : { position, index },
  )
}

function textsOf(rows: readonly ArticleRow[], columns: readonly number[]): Clue {
  const texts = rows.map(({ cells }) => columns.map((column) => cells[column] ?? '').join('\0'))
  const blank = columns.map(() => '').join('\0')
  return (_row, rowIndex) => (texts[rowIndex] === blank ? '' : (texts[rowIndex] ?? ''))
}

function placesByClue(
  rows: readonly ArticleRow[],
  clueOf: Clue,
  isWanted: (rowIndex: number) => boolean,
): Map<string, number[]> {
  const places = new Map<string, number[]>()
  rows.forEach((row, rowIndex) => {
    const clue = isWanted(rowIndex) ? clueOf(row, rowIndex) : ''
    if (clue === '') return
    const namesakes = places.get(clue)
    if (namesakes) namesakes.push(rowIndex)
    else places.set(clue, [rowIndex])
  })
  return places
}
