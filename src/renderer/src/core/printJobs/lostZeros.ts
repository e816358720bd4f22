import type { LabelElement } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'
import { barcodeValue } from '../rendering/barcodeValue'
import { completesShortCode, lacksOnlyItsZero } from '../rendering/barcodeContent'
import type { CheckedLabels } from './barcodePrecheck'

/** Article numbers without some of their digits, which spreadsheet programs drop. */
export interface LostZeros {
  readonly elementName: string
  /** Most likely they began with a 0; or they are rounded, and their digits are gone. */
  readonly isRounded: boolean
  readonly codes: readonly {
    readonly rowId: string
    readonly rowNumber: number
    readonly value: string
  }[]
  /** Null where the codes are more than a cell. */
  readonly source: LabelElement['source']
}

/** As in 6.90123E+12. */
const ROUNDED = /^[0-9](?:\.[0-9]+)?E\+[0-9]+$/i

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
    return elements.flatMap((element) => {
      const { name: elementName, source } = element
      if (!element.visible || !isCodeElement(element)) return []
      const all = [...printableRowIndexes].flatMap((index) => {
        const [row, origin] = [rows[index], origins[index]]
        if (!row || !origin) return []
        const place = { pieceIndex: origin.pieceStart, rowIndex: origin.rowIndex }
        const value = barcodeValue(element, { row, columns, ...serial, ...place })
        const { rowId, rowNumber } = row
        return { rowId, rowNumber, value }
      })
      const rounded = all.filter(({ value }) => ROUNDED.test(value))
      if (rounded.length > 0) return { elementName, isRounded: true, codes: rounded, source }
      const symbology = autoCompleteBarcodeCheckDigit !== false && element.barcode?.symbology
      if (!symbology) return []
      const short = all.filter(({ value }) => completesShortCode(symbology, value))
      const codes = short.filter(({ value }) => lacksOnlyItsZero(value))
      if (codes.length * 2 <= short.length) return []
      return { elementName, isRounded: false, codes, source }
    })
  })
}
