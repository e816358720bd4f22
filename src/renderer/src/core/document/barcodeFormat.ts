import { BARCODE_FORMATS, type BarcodeFormat } from './records'

/** As much of a template as tells its kind, so that a file that is still being read will do. */
interface TemplateCodes {
  readonly barcodeFormat?: unknown
  readonly elements: readonly { readonly type?: unknown }[]
}

export function isBarcodeFormat(value: unknown): value is BarcodeFormat {
  return BARCODE_FORMATS.some((format) => format === value)
}

/** Older templates do not name their format: what they contain tells it. */
export function inferBarcodeFormat(
  template: TemplateCodes,
  fallback: BarcodeFormat = 'CODE128',
): BarcodeFormat {
  if (isBarcodeFormat(template.barcodeFormat)) return template.barcodeFormat
  if (template.elements.some((element) => element.type === 'barcode')) return 'CODE128'
  if (template.elements.some((element) => element.type === 'qrcode')) return 'QRCODE'
  return fallback
}
