import { appConfig } from '@/config/appConfig'
import type { StoredRow } from '../sheet/data/storedRow'
import { countOfCells, type RowCount } from '../quantity/rowCount'
import { checkJobSize } from './jobSize'

export interface PaginateInput {
  /** In print order. */
  readonly rows: readonly Pick<StoredRow, 'id' | 'cells'>[]
  /** Without a quantity column every row gives one piece. */
  readonly qtyColumnIndex: number | null
  readonly multiplier: number
  readonly cols?: number
  readonly rowsPerPage?: number
  readonly batchSize?: number
}

/** One printed label. */
export interface PrintPiece {
  readonly rowId: string
  readonly rowIndex: number
  readonly indexInRow: number
}

/** Places in the list of pieces. */
export interface PieceRange {
  readonly startIndex: number
  readonly endIndexExclusive: number
}

export interface Pagination {
  readonly pieces: readonly PrintPiece[]
  readonly pages: readonly PieceRange[]
  /** The units in which a job is rendered and handed to the printer: whole pages. */
  readonly batches: readonly PieceRange[]
  readonly totalPieces: number
  readonly totalPages: number
  readonly totalBatches: number
  /** Rows with nothing to print. */
  readonly skippedRowIds: readonly string[]
  /** Rows whose quantity is no usable number. */
  readonly abnormalRowIds: readonly string[]
}

/** Throws a `TooManyPiecesError` for more than `checkJobSize` allows. */
export function paginate(input: PaginateInput): Pagination {
  const counts = countRows(input)
  const tooManyPieces = checkJobSize(counts.reduce((sum, { count }) => sum + count, 0))
  if (tooManyPieces) throw tooManyPieces

  const pieces = counts.flatMap(piecesOfRow)
  const unprinted = counts.filter(({ count }) => count === 0)
  const pageSize = toPositiveInteger(input.cols) * toPositiveInteger(input.rowsPerPage)
  const batchSize = toPositiveInteger(input.batchSize ?? appConfig.printBatchSize)
  const pages = createRanges(pieces.length, pageSize)
  const batches = createRanges(pieces.length, Math.ceil(batchSize / pageSize) * pageSize)
  return {
    ...withTotals({ pieces, pages, batches }),
    skippedRowIds: unprinted.filter(({ kind }) => kind !== 'abnormal').map(({ rowId }) => rowId),
    abnormalRowIds: unprinted.filter(({ kind }) => kind === 'abnormal').map(({ rowId }) => rowId),
  }
}

export function withTotals(lists: Pick<Pagination, 'pieces' | 'pages' | 'batches'>) {
  return {
    ...lists,
    totalPieces: lists.pieces.length,
    totalPages: lists.pages.length,
    totalBatches: lists.batches.length,
  }
}

interface CountedRow extends RowCount {
  readonly rowId: string
  readonly rowIndex: number
}

function countRows({ rows, qtyColumnIndex, multiplier }: PaginateInput): CountedRow[] {
  return rows.map(({ id, cells }, rowIndex) => ({
    rowId: id,
    rowIndex,
    ...countOfCells(cells, qtyColumnIndex, multiplier),
  }))
}

function piecesOfRow({ rowId, rowIndex, count }: CountedRow): PrintPiece[] {
  return Array.from({ length: count }, (_, index) => {
    return { rowId, rowIndex, indexInRow: index }
  })
}

function createRanges(count: number, size: number): PieceRange[] {
  return Array.from({ length: Math.ceil(count / size) }, (_, index) => ({
    startIndex: index * size,
    endIndexExclusive: Math.min((index + 1) * size, count),
  }))
}

/** Whatever is no usable number counts as 1. */
export function toPositiveInteger(value = 1): number {
  return Number.isFinite(value) ? Math.max(1, Math.floor(value)) : 1
}
