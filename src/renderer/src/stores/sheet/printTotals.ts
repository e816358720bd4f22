import { computed, shallowRef, type Ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { PrintConfig } from '@/core/document/records'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells, type RowCount, type RowCountKind } from '@/core/quantity/rowCount'
import { applyDelta, calcTotals, type QuantityTotals } from '@/core/quantity/totals'
import type { StoredRow } from '@/core/sheet/data/storedRow'

interface CountedSheet {
  readonly currentRows: () => readonly StoredRow[]
  readonly qtyColumnIndex: Readonly<Ref<number | null>>
  readonly printConfig: Readonly<Ref<Readonly<PrintConfig>>>
}

const OUT_OF_RANGE: RowCount = { count: 0, kind: 'normal' }

/** The labels that the rows in the print range ask for. */
export function createPrintTotals({ currentRows, qtyColumnIndex, printConfig }: CountedSheet) {
  // Without lists of its own, a change of the sums copies nothing that grows with the sheet.
  const sums = shallowRef<QuantityTotals>({
    totalPieces: 0,
    skippedRows: 0,
    abnormalRows: 0,
    counts: [],
    kinds: [],
  })
  let counts: number[] = []
  let kinds: RowCountKind[] = []

  function rebuild(): void {
    const [rows, range] = [currentRows(), printConfig.value]
    const totals = calcTotals(
      rows.map(({ cells }) => cells),
      qtyColumnIndex.value,
      appConfig.multiplier,
      (rowIndex) => isInPrintRange(range, rowIndex, rows[rowIndex]),
    )
    counts = totals.counts
    kinds = totals.kinds
    sums.value = sumsOnly(totals)
  }

  function updateRows(rowIndexes: readonly number[]): void {
    for (const rowIndex of rowIndexes) {
      // A sum this large has lost the small counts: they would not come back with the difference.
      if (!Number.isSafeInteger(sums.value.totalPieces)) return rebuild()
      updateRow(rowIndex)
    }
  }

  function updateRow(rowIndex: number): void {
    const before: RowCount = { count: counts[rowIndex] ?? 0, kind: kinds[rowIndex] ?? 'normal' }
    const after = countOfRow(rowIndex)
    if (after.count === before.count && after.kind === before.kind) return
    counts[rowIndex] = after.count
    kinds[rowIndex] = after.kind
    sums.value = sumsOnly(applyDelta(sums.value, 0, before, after))
  }

  /** -1 when no row in the print range is of this kind. */
  const firstRowOf = (kind: Exclude<RowCountKind, 'normal'>) => kinds.indexOf(kind)

  function isPrinted(rowIndex: number): boolean {
    // Tells of every change of a count.
    void sums.value
    return (counts[rowIndex] ?? 0) > 0
  }

  /** For each row, and for the end of the sheet. */
  const above = computed(() => {
    void sums.value
    const [rows, range] = [currentRows(), printConfig.value]
    // Every edit asks for them: lists that grow would take ten times as long.
    const rowCounts = new Float64Array(rows.length + 1)
    const pieceCounts = new Float64Array(rows.length + 1)
    rows.forEach((row, index) => {
      rowCounts[index + 1] = (rowCounts[index] ?? 0) + Number(isInPrintRange(range, index, row))
      pieceCounts[index + 1] = (pieceCounts[index] ?? 0) + (counts[index] ?? 0)
    })
    return { rowCounts, pieceCounts }
  })

  /** The rows and labels that print before a row: its place in the numbering of a job. */
  function printedBefore(rowIndex: number): { rows: number; pieces: number } {
    const { rowCounts, pieceCounts } = above.value
    return { rows: rowCounts[rowIndex] ?? 0, pieces: pieceCounts[rowIndex] ?? 0 }
  }

  function printedEnds(): readonly [first: number, last: number] {
    void sums.value
    return [counts.findIndex((count) => count > 0), counts.findLastIndex((count) => count > 0)]
  }

  function countOfRow(rowIndex: number): RowCount {
    const row = currentRows()[rowIndex]
    if (!row || !isInPrintRange(printConfig.value, rowIndex, row)) return OUT_OF_RANGE
    return countOfCells(row.cells, qtyColumnIndex.value, appConfig.multiplier)
  }

  return { sums, rebuild, updateRows, firstRowOf, isPrinted, printedBefore, printedEnds }
}

function sumsOnly(totals: QuantityTotals): QuantityTotals {
  return { ...totals, counts: [], kinds: [] }
}
