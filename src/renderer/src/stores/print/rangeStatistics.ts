import { computed, shallowRef, toRaw } from 'vue'
import { isInPrintRange, type PrintRange } from '@/core/quantity/printRange'
import type { RowCountKind } from '@/core/quantity/rowCount'
import { calcTotals } from '@/core/quantity/totals'
import { useSheetStore } from '../sheet/sheetStore'

type UnprintedKind = Exclude<RowCountKind, 'normal'>

interface Statistics extends Readonly<Record<UnprintedKind | 'range', readonly number[]>> {
  readonly totalPieces: number
}

/** The rows in the print range as of the last `refreshStats`: a job asks, an edit does not. */
export function rangeStatistics() {
  const sheet = useSheetStore()
  const stats = shallowRef<Statistics>({ totalPieces: 0, range: [], skipped: [], abnormal: [] })
  let locate: ((rowIndex: number) => void) | null = null

  function rowIndexesInRange(config: PrintRange = sheet.printConfig): number[] {
    return sheet.rows.flatMap((row, index) => (isInPrintRange(config, index, row) ? index : []))
  }

  function refreshStats(): void {
    const rows = toRaw(sheet.rows)
    const { printConfig } = sheet
    const isInRange = (index: number) => isInPrintRange(printConfig, index, rows[index])
    const cells = rows.map((row) => row.cells)
    const totals = calcTotals(cells, sheet.qtyColumnIndex, printConfig.multiplier, isInRange)
    const range = [...rows.keys()].filter(isInRange)
    stats.value = {
      totalPieces: totals.totalPieces,
      range,
      skipped: range.filter((index) => totals.kinds[index] === 'skipped'),
      abnormal: range.filter((index) => totals.kinds[index] === 'abnormal'),
    }
  }

  function firstRowIndex(kind: UnprintedKind): number | null {
    return stats.value[kind][0] ?? null
  }

  /** There is one listener: a later one takes the place of the one before. */
  function onRowLocation(listener: (rowIndex: number) => void): () => void {
    locate = listener
    return () => {
      if (locate === listener) locate = null
    }
  }

  function locateFirstRow(kind: UnprintedKind): boolean {
    const rowIndex = firstRowIndex(kind)
    if (rowIndex === null || !locate) return false
    locate(rowIndex)
    return true
  }

  return {
    totalPieces: computed(() => stats.value.totalPieces),
    sourceRows: computed(() => stats.value.range.length),
    skippedRows: computed(() => stats.value.skipped.length),
    abnormalRows: computed(() => stats.value.abnormal.length),
    skippedRowIndexes: computed(() => stats.value.skipped),
    abnormalRowIndexes: computed(() => stats.value.abnormal),
    rangeRowIndexes: computed(() => stats.value.range),
    refreshStats,
    rowIndexesInRange,
    firstRowIndex,
    onRowLocation,
    locateFirstRow,
  }
}
