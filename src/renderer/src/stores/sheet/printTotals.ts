import { shallowRef, type Ref } from 'vue'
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

  function countOfRow(rowIndex: number): RowCount {
    const row = currentRows()[rowIndex]
    if (!row || !isInPrintRange(printConfig.value, rowIndex, row)) return OUT_OF_RANGE
    return countOfCells(row.cells, qtyColumnIndex.value, appConfig.multiplier)
  }

  return { sums, rebuild, updateRows, firstRowOf, isPrinted }
}

function sumsOnly(totals: QuantityTotals): QuantityTotals {
  return { ...totals, counts: [], kinds: [] }
}
