import type { SheetColumn } from '@/core/document/records'
import type { ColumnChoice } from '@/core/quantity/columnRules'
import { moveToHeaders } from '@/core/sheet/data/columnMoves'
import { choiceAfterPaste } from '@/core/sheet/data/pastedChoice'
import { tryColumnKeyToIndex } from '@/core/sheet/gridGeometry'
import { followingValue } from './followingValue'
import type { SheetContext } from './sheetContext'

interface Headers {
  readonly from: readonly SheetColumn[]
  readonly to: readonly SheetColumn[]
}

/** What points at columns goes along when a table is pasted with its headers, like in an import. */
export function pastedTableFollow({ document, followersOfStep }: SheetContext) {
  const { printConfig, formerHeaders } = document
  const followOutside = followersOfStep()
  const followQtyColumn = followingValue<string | null>()
  const followBarcodeColumn = followingValue<string | null>()

  return function follow({ from, to }: Headers, isUndo: boolean): void {
    const { mapIndex, isSame } = moveToHeaders(from, to)
    const columnAfter = (position: number) => to[mapIndex(position) ?? -1]

    followOutside((key) => {
      const position = tryColumnKeyToIndex(key) ?? -1
      const column = columnAfter(position)
      // Another header means another column, an emptied one does not.
      const isLost = !column || (column.name.trim() !== '' && !isSame(position))
      return isLost ? null : column.key
    })

    const choiceAfter = (choice: ColumnChoice) => (chosen: string | null) => {
      if (!isUndo) return choiceAfterPaste(choice, chosen, { from, to, formerHeaders })
      return chosen && (columnAfter(tryColumnKeyToIndex(chosen) ?? -1)?.key ?? chosen)
    }
    const { qtyColumnKey, barcodeColumnKey } = printConfig.value
    printConfig.value = {
      ...printConfig.value,
      qtyColumnKey: followQtyColumn(qtyColumnKey, choiceAfter('qtyColumnKey')),
      barcodeColumnKey: followBarcodeColumn(barcodeColumnKey, choiceAfter('barcodeColumnKey')),
    }
  }
}
