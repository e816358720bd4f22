import type { SheetColumn } from '@/core/document/records'
import { moveToHeaders } from '@/core/sheet/data/columnMoves'
import { tryColumnKeyToIndex } from '@/core/sheet/gridGeometry'
import { followingValue } from './followingValue'
import type { SheetContext } from './sheetContext'

interface Headers {
  readonly from: readonly SheetColumn[]
  readonly to: readonly SheetColumn[]
}

/** What points at columns goes along when a table is pasted with its headers, like in an import. */
export function pastedTableFollow({ document, followersOfStep }: SheetContext) {
  const { printConfig } = document
  const followOutside = followersOfStep()
  const followQtyColumn = followingValue<string | null>()
  const followBarcodeColumn = followingValue<string | null>()

  return function follow({ from, to }: Headers): void {
    const { mapIndex, isSame } = moveToHeaders(from, to)
    const columnAfter = (position: number) => to[mapIndex(position) ?? -1]

    followOutside((key) => {
      const position = tryColumnKeyToIndex(key) ?? -1
      const column = columnAfter(position)
      // Another header means another column, an emptied one does not.
      const isLost = !column || (column.name.trim() !== '' && !isSame(position))
      return isLost ? null : column.key
    })

    const moveChoice = (chosen: string | null) => choiceAfterPaste(chosen, { from, to })
    const { qtyColumnKey, barcodeColumnKey } = printConfig.value
    printConfig.value = {
      ...printConfig.value,
      qtyColumnKey: followQtyColumn(qtyColumnKey, moveChoice),
      barcodeColumnKey: followBarcodeColumn(barcodeColumnKey, moveChoice),
    }
  }
}

/** A chosen column stays, unless its own header now stands elsewhere. */
export function choiceAfterPaste(chosen: string | null, { from, to }: Headers): string | null {
  const position = from.findIndex(({ key }) => key === chosen)
  return to[moveToHeaders(from, to).mapIndex(position) ?? -1]?.key ?? chosen
}
