import { isRecord } from '../document/jsonRecord'
import { isDateText } from './dateText'

/** Where one row of a job stands in the numbering. */
export interface RowOrigin {
  rowId: string
  /** Piece index of the row's first piece. */
  pieceStart: number
  /** Pieces the row had, counting one template, in the job that fixed this origin. */
  pieceSpan: number
  rowIndex: number
  /** The piece of the span that the row begins with, where that is not the first. */
  firstPiece?: number
  /** The whole span, where its labels have their numbers from several jobs. */
  runs?: NumberRun[]
}

/** Labels of a row whose numbers go on from one another. */
interface NumberRun extends Omit<RowOrigin, 'rowId' | 'firstPiece' | 'runs'> {
  /** The day that they say. */
  today?: string
}

export interface PiecePosition {
  pieceIndex: number
  rowIndex: number
}

/** What a label's numbers and date come from. Without a day it is that of the job. */
export interface LabelPlace extends PiecePosition {
  today?: string
}

/** A row that is given more pieces than it had repeats its numbers from the first. */
export function piecePosition(origin: RowOrigin, indexInRow: number): LabelPlace {
  const { pieceStart, pieceSpan, rowIndex, firstPiece = 0, runs = [] } = origin
  const place = firstPiece + indexInRow
  const offset = pieceSpan > 0 ? place % pieceSpan : place
  let before = 0
  for (const run of runs) {
    if (offset < before + run.pieceSpan) {
      const pieceIndex = run.pieceStart + offset - before
      return { pieceIndex, rowIndex: run.rowIndex, ...(run.today && { today: run.today }) }
    }
    before += run.pieceSpan
  }
  return { pieceIndex: pieceStart + offset, rowIndex }
}

/** Of a row whose labels have these places, one after the other. */
export function originOfPlaces(rowId: string, places: readonly LabelPlace[]): RowOrigin {
  const runs = runsOf(places)
  const { pieceStart = 0, rowIndex = 0, today } = runs[0] ?? {}
  const isOneRun = runs.length < 2 && !today
  return { rowId, pieceStart, pieceSpan: places.length, rowIndex, ...(!isOneRun && { runs }) }
}

export function runsOf(places: readonly LabelPlace[]): NumberRun[] {
  const runs: NumberRun[] = []
  for (const { pieceIndex, rowIndex, today } of places) {
    const last = runs.at(-1)
    const goesOn = last && last.pieceStart + last.pieceSpan === pieceIndex
    if (goesOn && last.rowIndex === rowIndex && last.today === today) last.pieceSpan += 1
    else runs.push({ pieceStart: pieceIndex, pieceSpan: 1, rowIndex, ...(today && { today }) })
  }
  return runs
}

/** Of so many of the row's pieces as are wanted behind its first ones. */
export function originAfter(origin: RowOrigin, pieces: number, wanted: number): RowOrigin {
  if (origin.runs) return originOfPlaces(origin.rowId, placesAfter(origin, pieces, wanted))
  const { firstPiece: _before, ...row } = origin
  const { pieceIndex } = piecePosition(origin, pieces)
  const firstPiece = pieceIndex - row.pieceStart
  const pieceSpan = Math.max(0, row.pieceSpan - firstPiece)
  const beginsAgain = firstPiece > 0 && row.pieceSpan > 0 && wanted > pieceSpan
  return beginsAgain ? { ...row, firstPiece } : { ...row, pieceStart: pieceIndex, pieceSpan }
}

export function placesAfter(origin: RowOrigin, pieces: number, wanted: number): LabelPlace[] {
  return Array.from({ length: wanted }, (_, index) => piecePosition(origin, pieces + index))
}

export function furthestPosition(one: PiecePosition, other: PiecePosition): PiecePosition {
  return {
    pieceIndex: Math.max(one.pieceIndex, other.pieceIndex),
    rowIndex: Math.max(one.rowIndex, other.rowIndex),
  }
}

/** Null when a single entry is not an origin: half a numbering is none. */
export function readRowOrigins(value: unknown): RowOrigin[] | null {
  if (!Array.isArray(value)) return null
  const origins = value.map(readRowOrigin).filter((origin) => origin !== null)
  return origins.length === value.length ? origins : null
}

export function readRowOrigin(value: unknown): RowOrigin | null {
  if (!isRecord(value)) return null
  const { rowId, firstPiece, runs } = value
  const run = readNumberRun(value)
  if (typeof rowId !== 'string' || rowId === '' || !run) return null
  const { pieceStart, pieceSpan, rowIndex } = run
  return {
    rowId,
    pieceStart,
    pieceSpan,
    rowIndex,
    ...(isIndex(firstPiece) && { firstPiece }),
    ...(Array.isArray(runs) && { runs: runs.flatMap((each) => readNumberRun(each) ?? []) }),
  }
}

function readNumberRun(value: unknown): NumberRun | null {
  if (!isRecord(value)) return null
  const { pieceStart, pieceSpan, rowIndex, today } = value
  if (!isIndex(pieceStart) || !isIndex(pieceSpan) || !isIndex(rowIndex)) return null
  return { pieceStart, pieceSpan, rowIndex, ...(isDateText(today) && { today }) }
}

/** The first origin of a row counts. */
export function originsById(origins: readonly RowOrigin[]): ReadonlyMap<string, RowOrigin> {
  return new Map(origins.toReversed().map((origin) => [origin.rowId, origin]))
}

export function isIndex(value: unknown): value is number {
  return Number.isSafeInteger(value) && typeof value === 'number' && value >= 0
}

export function indexOr(value: unknown, fallback: number): number {
  return isIndex(value) ? value : fallback
}
