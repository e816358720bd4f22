import { buildPrintPage } from '@/core/rendering/printPageBuilder'
import { newElement } from '@/core/templates/newElement'
import { loadLabelTools } from '@/core/rendering/labelTools'

export interface BarcodeJob {
  /** What each label's Code 128 says. */
  contents: readonly string[]
  widthMm: number
  heightMm: number
  /** With the content as text as well. */
  hasText: boolean
}

/** The page of a print job whose labels have a barcode of 2 dots a module, 3.5 mm from the left. */
export default async function barcodeLabels(argument: string): Promise<string> {
  const { contents, widthMm, heightMm, hasText }: BarcodeJob = JSON.parse(argument)
  await loadLabelTools()
  const label = { width: widthMm, height: heightMm }
  const barcodeCache = new Map()
  const inputs = contents.map((value) => {
    const barcode = newElement('barcode', { x: 3.5, y: 4 }, { value, width: 35, height: 14 }, [])
    if (!barcode.barcode) throw new Error('The element is no barcode')
    const style = { ...barcode.barcode, fit: 'module' as const, moduleWidth: 2, showText: hasText }
    const text = newElement('text', { x: 3.5, y: 22 }, { value, width: 33, height: 6 }, [barcode])
    const elements = [{ ...barcode, barcode: style }, ...(hasText ? [text] : [])]
    return { elements, row: { id: value, cells: [] }, columns: [], label, barcodeCache }
  })
  return buildPrintPage(inputs, { widthMm, heightMm })
}
