import { countOfCells, type RowCount, type RowCountKind } from './rowCount'

export interface QuantityTotals {
  totalPieces: number
  skippedRows: number
  abnormalRows: number
  /** One for each row of the sheet; a row out of range holds 0 and "normal". */
  counts: number[]
  kinds: RowCountKind[]
}

const OUT_OF_RANGE: RowCount = { count: 0, kind: 'normal' }

export function calcTotals(
  rows: readonly (readonly string[])[],
  qtyColumnIndex: number | null,
  multiplier: number,
  rangePredicate: (rowIndex: number) => boolean,
): QuantityTotals {
  const totals: QuantityTotals = {
    totalPieces: 0,
    skippedRows: 0,
    abnormalRows: 0,
    counts: [],
    kinds: [],
  }
  rows.forEach((cells, rowIndex) => {
    const { count, kind } = rangePredicate(rowIndex)
      ? countOfCells(cells, qtyColumnIndex, multiplier)
      : OUT_OF_RANGE
    totals.totalPieces += count
    totals.skippedRows += Number(kind === 'skipped')
    totals.abnormalRows += Number(kind === 'abnormal')
    totals.counts.push(count)
    totals.kinds.push(kind)
  })
  return totals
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
