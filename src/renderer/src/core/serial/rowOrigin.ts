import { isRecord } from '../document/jsonRecord'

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
}

export interface PiecePosition {
  pieceIndex: number
  rowIndex: number
}

/** A row that is given more pieces than it had repeats its numbers from the first. */
export function piecePosition(origin: RowOrigin, indexInRow: number): PiecePosition {
  const { pieceStart, pieceSpan, rowIndex, firstPiece = 0 } = origin
  const place = firstPiece + indexInRow
  const offset = pieceSpan > 0 ? place % pieceSpan : place
  return { pieceIndex: pieceStart + offset, rowIndex }
}

/** Of so many of the row's pieces as are wanted behind its first ones. */
export function originAfter(origin: RowOrigin, pieces: number, wanted: number): RowOrigin {
  const { firstPiece: _before, ...row } = origin
  const { pieceIndex } = piecePosition(origin, pieces)
  const firstPiece = pieceIndex - row.pieceStart
  const pieceSpan = Math.max(0, row.pieceSpan - firstPiece)
  const beginsAgain = firstPiece > 0 && row.pieceSpan > 0 && wanted > pieceSpan
  return beginsAgain ? { ...row, firstPiece } : { ...row, pieceStart: pieceIndex, pieceSpan }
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
  const { rowId, pieceStart, pieceSpan, rowIndex, firstPiece } = value
  if (typeof rowId !== 'string' || rowId === '') return null
  if (!isIndex(pieceStart) || !isIndex(pieceSpan) || !isIndex(rowIndex)) return null
  const origin = { rowId, pieceStart, pieceSpan, rowIndex }
  return isIndex(firstPiece) ? { ...origin, firstPiece } : origin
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
