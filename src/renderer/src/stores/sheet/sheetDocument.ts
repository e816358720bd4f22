import { computed, ref, shallowReactive, shallowRef, toRaw } from 'vue'
import { defaultPrintConfig } from '@/core/document/defaultPrintConfig'
import type { PrintConfig, SheetColumn } from '@/core/document/records'
import { detectDuplicates } from '@/core/quantity/duplicates'
import { qtyColumnIndexOf } from '@/core/quantity/rowCount'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { createPrintTotals } from './printTotals'

export type SheetDocument = ReturnType<typeof createSheetDocument>

interface PlacedRow {
  readonly rowIndex: number
  readonly row: StoredRow
}

/**
 * The state of the sheet and its few writers, which keep the counts true. Undo steps know rows by
 * their index: rows that `appendRows` adds past the history always stay behind all rows that a step
 * knows.
 */
export function createSheetDocument() {
  const name = ref('Sheet1')
  const frozenHeader = ref(true)
  const frozenColumnCount = ref(0)
  const columns = shallowRef<readonly SheetColumn[]>([])
  // A new list for every edited cell would cost a copy of all rows and tell every reader of any.
  const rows = shallowRef<StoredRow[]>(shallowReactive([]))
  const printConfig = shallowRef<Readonly<PrintConfig>>(defaultPrintConfig(0))
  const checkedRows = ref(0)
  const duplicateRowIndexes = shallowRef<ReadonlySet<number>>(new Set())

  const qtyColumnIndex = computed(() =>
    qtyColumnIndexOf(columns.value, printConfig.value.qtyColumnKey),
  )
  const totals = createPrintTotals({ currentRows, qtyColumnIndex, printConfig })

  function currentRows(): readonly StoredRow[] {
    return toRaw(rows.value)
  }

  /** What a row costs is the same in a sheet of any length. */
  function placeRows(placed: readonly PlacedRow[]): void {
    for (const { rowIndex, row } of placed) {
      const replaced = currentRows()[rowIndex]
      if (!replaced) continue
      rows.value[rowIndex] = row
      checkedRows.value += Number(row.checked) - Number(replaced.checked)
    }
    totals.updateRows(placed.map(({ rowIndex }) => rowIndex))
  }

  /** Write columns and print configuration first: the rows are counted by them. */
  function replaceRows(next: readonly StoredRow[]): void {
    rows.value = shallowReactive([...next])
    checkedRows.value = next.filter(({ checked }) => checked).length
    totals.rebuild()
  }

  function scanDuplicates(): void {
    const columnIndex = indexOfKey(printConfig.value.barcodeColumnKey)
    duplicateRowIndexes.value = detectDuplicates(currentRows(), columnIndex).markedRowIndexes
  }

  function indexOfKey(key: string | null): number | null {
    const index = columns.value.findIndex((column) => column.key === key)
    return index === -1 ? null : index
  }

  return {
    name,
    frozenHeader,
    frozenColumnCount,
    columns,
    rows,
    printConfig,
    checkedRows,
    duplicateRowIndexes,
    qtyColumnIndex,
    totals,
    currentRows,
    placeRows,
    replaceRows,
    scanDuplicates,
  }
}
