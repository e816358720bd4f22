import type { LabelElement } from '../document/records'
import { barcodeValue } from '../rendering/barcodeValue'
import { completesShortCode, lacksOnlyItsZero } from '../rendering/barcodeContent'
import type { CheckedLabels } from './barcodePrecheck'

/** Article numbers that most likely began with a 0, which spreadsheet programs drop. */
export interface LostZeros {
  readonly elementName: string
  readonly codes: readonly {
    readonly rowId: string
    readonly rowNumber: number
    readonly value: string
  }[]
  /** Null where the codes are more than a cell. */
  readonly source: LabelElement['source']
}

/**
 * A number one digit short may be whole without its check digit. By chance every tenth of those ends
 * in the right one, too: only where most do, they have lost their 0.
 */
export function findLostZeros({
  layout,
  checkedRows,
  serial,
  origins,
}: CheckedLabels): LostZeros[] {
  const { rows, printableRowIndexes, columns } = checkedRows
  return layout.templates.flatMap(({ elements, autoCompleteBarcodeCheckDigit }) => {
    if (autoCompleteBarcodeCheckDigit === false) return []
    return elements.flatMap((element) => {
      const symbology = element.type === 'barcode' && element.visible && element.barcode?.symbology
      if (!symbology) return []
      const short = [...printableRowIndexes].flatMap((index) => {
        const [row, origin] = [rows[index], origins[index]]
        if (!row || !origin) return []
        const place = { pieceIndex: origin.pieceStart, rowIndex: origin.rowIndex }
        const value = barcodeValue(element, { row, columns, ...serial, ...place })
        const { rowId, rowNumber } = row
        return completesShortCode(symbology, value) ? { rowId, rowNumber, value } : []
      })
      const codes = short.filter(({ value }) => lacksOnlyItsZero(value))
      if (codes.length * 2 <= short.length) return []
      return { elementName: element.name, codes, source: element.source }
    })
  })
}
