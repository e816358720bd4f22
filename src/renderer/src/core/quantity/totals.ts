import { countOfCells, type RowCount, type RowCountKind } from './rowCount'

export interface QuantityTotals {
  totalPieces: number
  skippedRows: number
  abnormalRows: number
  /** One for each row of the sheet; a row out of range holds 0 and "normal". */
  counts: number[]
  kinds: RowCountKind[]
}

export function calcTotals(
  rows: readonly (readonly string[])[],
  qtyColumnIndex: number | null,
  multiplier: number,
  rangePredicate: (rowIndex: number) => boolean,
): QuantityTotals {
  const verdicts = rows.map((cells, rowIndex): RowCount =>
    rangePredicate(rowIndex)
      ? countOfCells(cells, qtyColumnIndex, multiplier)
      : { count: 0, kind: 'normal' },
  )
  const rowsOfKind = (kind: RowCountKind) =>
    verdicts.filter((verdict) => verdict.kind === kind).length
  return {
    totalPieces: verdicts.reduce((sum, { count }) => sum + count, 0),
    skippedRows: rowsOfKind('skipped'),
    abnormalRows: rowsOfKind('abnormal'),
    counts: verdicts.map(({ count }) => count),
    kinds: verdicts.map(({ kind }) => kind),
  }
}

/** The totals after one row changed, without counting the others again. */
export function applyDelta(
  prevTotals: QuantityTotals,
  rowIndex: number,
  oldCount: RowCount,
  newCount: RowCount,
): QuantityTotals {
  const previous: RowCount = {
    count: prevTotals.counts[rowIndex] ?? oldCount.count,
    kind: prevTotals.kinds[rowIndex] ?? oldCount.kind,
  }
  const moved = (kind: RowCountKind) =>
    Number(newCount.kind === kind) - Number(previous.kind === kind)
  const counts = [...prevTotals.counts]
  const kinds = [...prevTotals.kinds]
  counts[rowIndex] = newCount.count
  kinds[rowIndex] = newCount.kind
  return {
    totalPieces: prevTotals.totalPieces + newCount.count - previous.count,
    skippedRows: prevTotals.skippedRows + moved('skipped'),
    abnormalRows: prevTotals.abnormalRows + moved('abnormal'),
    counts,
    kinds,
  }
}
