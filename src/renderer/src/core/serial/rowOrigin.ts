import { isRecord } from '../document/jsonRecord'

/** Where one row of a job stands in the numbering. */
export interface RowOrigin {
  rowId: string
  /** Piece index of the row's first piece. */
  pieceStart: number
  /** Pieces the row had, counting one template, in the job that fixed this origin. */
  pieceSpan: number
  rowIndex: number
}

export interface PiecePosition {
  pieceIndex: number
  rowIndex: number
}

/** A row that is given more pieces than it had repeats its numbers from the first. */
export function piecePosition(origin: RowOrigin, indexInRow: number): PiecePosition {
  const { pieceStart, pieceSpan, rowIndex } = origin
  const offset = pieceSpan > 0 ? indexInRow % pieceSpan : indexInRow
  return { pieceIndex: pieceStart + offset, rowIndex }
}

/** The origin of the row's pieces behind its first ones. */
export function originAfter(origin: RowOrigin, pieces: number): RowOrigin {
  const { pieceIndex: pieceStart } = piecePosition(origin, pieces)
  const pieceSpan = Math.max(0, origin.pieceSpan - (pieceStart - origin.pieceStart))
  return { ...origin, pieceStart, pieceSpan }
}

/** Null when a single entry is not an origin: half a numbering is none. */
export function readRowOrigins(value: unknown): RowOrigin[] | null {
  if (!Array.isArray(value)) return null
  const origins = value.map(readRowOrigin).filter((origin) => origin !== null)
  return origins.length === value.length ? origins : null
}

function readRowOrigin(value: unknown): RowOrigin | null {
  if (!isRecord(value)) return null
  const { rowId, pieceStart, pieceSpan, rowIndex } = value
  if (typeof rowId !== 'string' || rowId === '') return null
  if (!isIndex(pieceStart) || !isIndex(pieceSpan) || !isIndex(rowIndex)) return null
  return { rowId, pieceStart, pieceSpan, rowIndex }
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
