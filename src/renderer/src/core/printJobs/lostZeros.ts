import type { LabelElement } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'
import { barcodeValue } from '../rendering/barcodeValue'
import { completesShortCode, lacksOnlyItsZero } from '../rendering/barcodeContent'
import type { CheckedLabels } from './barcodePrecheck'

/** Article numbers without some of their digits, which spreadsheet programs drop. */
export interface LostZeros {
  readonly elementName: string
  readonly codes: readonly {
    readonly rowId: string
    readonly rowNumber: number
    readonly value: string
  }[]
  readonly source: LabelElement['source']
}

/** "6.90123E+12": only its first digits are left. */
export function isRounded(value: string): boolean {
  return /^[0-9](?:\.[0-9]+)?E\+[0-9]+$/i.test(value)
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
  return layout.templates.flatMap(({ elements, autoCompleteBarcodeCheckDigit = true }) =>
    elements.flatMap((element) => {
      if (!element.visible || !isCodeElement(element)) return []
      const all = [...printableRowIndexes].flatMap((index) => {
        const [row, origin] = [rows[index], origins[index]]
        if (!row || !origin) return []
        const place = { pieceIndex: origin.pieceStart, rowIndex: origin.rowIndex }
        const value = barcodeValue(element, { row, columns, ...serial, ...place })
        return { rowId: row.rowId, rowNumber: row.rowNumber, value }
      })
      const symbology = autoCompleteBarcodeCheckDigit && element.barcode?.symbology
      const short = all.filter(({ value }) => symbology && completesShortCode(symbology, value))
      const zeroless = short.filter(({ value }) => lacksOnlyItsZero(value))
      const codes = [
        ...all.filter(({ value }) => isRounded(value)),
        ...(zeroless.length * 2 > short.length ? zeroless : []),
      ]
      return { elementName: element.name, codes, source: element.source }
    }),
  )
}
