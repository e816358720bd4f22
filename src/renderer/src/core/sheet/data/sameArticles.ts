import type { ColumnPositions } from './matchColumns'

interface ArticleRow {
  readonly id: string
  readonly cells: readonly string[]
}

export interface ArticleTable {
  readonly rows: readonly ArticleRow[]
  /** Both are -1 without such a column. */
  readonly qtyIndex: number
  readonly barcodeIndex: number
}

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
 * quantity, else by its barcode, else by the row's id. Rows that are alike stay in their order.
 */
export function sameArticles(
  before: ArticleTable,
  now: ArticleTable,
  positionsBefore: ColumnPositions,
): (number | null)[] {
  const found = Array<number | null>(now.rows.length).fill(null)
  const isTaken = new Uint8Array(before.rows.length)

  /** Each clue is for the rows that those before it have left. */
  function follow([clueBefore, clueNow]: readonly [Clue, Clue], isPaired: Pairing): void {
    const open = placesByClue(now.rows, clueNow, (index) => found[index] === null)
    if (open.size === 0) return
    const left = placesByClue(before.rows, clueBefore, (index) => !isTaken[index])
    for (const [clue, places] of open) {
      const candidates = left.get(clue) ?? []
      if (!isPaired(places.length, candidates.length)) continue
      places.slice(0, candidates.length).forEach((place, order) => {
        const position = candidates[order]!
        found[place] = position
        isTaken[position] = 1
      })
    }
  }

  const texts = sharedTexts(before, now, positionsBefore)
  const quantities = [cellClue(before.qtyIndex), cellClue(now.qtyIndex)] as const
  const barcodes = [cellClue(before.barcodeIndex), cellClue(now.barcodeIndex)] as const
  const ids = [idOf, idOf] as const
  // Nearly all rows are found at once.
  follow(texts, single)
  follow(both(texts, quantities), anyCount)
  follow(texts, anyCount)
  follow(both(barcodes, ids), single)
  follow(barcodes, sameCount)
  follow(ids, single)
  return found
}

const idOf: Clue = ({ id }) => id

function cellClue(columnIndex: number): Clue {
  return ({ cells }) => cells[columnIndex]?.trim() ?? ''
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

/** All that both tables say of an article but its quantity. */
function sharedTexts(
  before: ArticleTable,
  now: ArticleTable,
  positionsBefore: ColumnPositions,
): readonly [Clue, Clue] {
  const isShared = (position: number | null, index: number) =>
    position !== null && position !== before.qtyIndex && index !== now.qtyIndex
  const positions = positionsBefore.filter(isShared).map(Number)
  const indexes = positionsBefore.flatMap((position, index) =>
    isShared(position, index) ? index : [],
  )
  return [textsOf(before.rows, positions), textsOf(now.rows, indexes)]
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
