import { followingValue } from './followingValue'
import type { MoveKey } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

/** What points at columns of the sheet and moves with them: the chosen ones and the frozen part. */
export function columnFollow({ printConfig, frozenColumnCount }: SheetDocument) {
  const followQtyColumn = followingValue<string | null>()
  const followBarcodeColumn = followingValue<string | null>()
  const followFrozenCount = followingValue<number>()

  return function follow(moveKey: MoveKey, moveFrozenCount: (count: number) => number): void {
    const moveChoice = (columnKey: string | null) => columnKey && moveKey(columnKey)
    const { qtyColumnKey, barcodeColumnKey } = printConfig.value
    printConfig.value = {
      ...printConfig.value,
      qtyColumnKey: followQtyColumn(qtyColumnKey, moveChoice),
      barcodeColumnKey: followBarcodeColumn(barcodeColumnKey, moveChoice),
    }
    frozenColumnCount.value = followFrozenCount(frozenColumnCount.value, moveFrozenCount)
  }
}
