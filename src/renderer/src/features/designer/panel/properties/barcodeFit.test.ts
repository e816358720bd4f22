import { expect, it } from 'vitest'
import type { LabelElement } from '@/core/document/records'
import { validateBarcodeSize } from '@/core/rendering/barcodeSize'
import { measureBarcodeFit } from '@/core/rendering/barcodes/codeFit'
import { printedBarcodeSize } from '@/core/rendering/barcodes/printedSize'
import { loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import { newElement } from '@/core/templates/newElement'
import { fitConversion } from './barcodeFit'

const CONTENT = 'SKU-4321'

await loadBarcodeEncoder()

/** Why a print refuses the size. */
function refusals(element: LabelElement): readonly string[] {
  const label = { width: 50, height: 60 }
  const size = element.barcode && printedBarcodeSize(element, element.barcode, CONTENT, label)
  return size ? validateBarcodeSize({ symbology: 'code128', ...size }).reasons : ['no size']
}

it('a barcode that prints in its box prints with fixed modules too, whatever its height', () => {
  const heights = Array.from({ length: 300 }, (_, tenths) => 13 + tenths / 10)
  const refused = heights.filter((height) => {
    const following = newElement(
      'barcode',
      { x: 0, y: 0 },
      { value: CONTENT, width: 40, height },
      [],
    )
    const measured = measureBarcodeFit(following)!
    const { barcode } = fitConversion('module', measured)
    const fixed = { ...following, barcode: { ...following.barcode!, ...barcode } }
    return refusals(following).length > 0 || refusals(fixed).length > 0
  })
  expect(refused).toEqual([])
})
