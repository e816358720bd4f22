/*
 * Tells barcodes and QR codes from all other elements.
 */
import type { LabelElement } from '../document/records'

export function isCodeElement({ type }: Pick<LabelElement, 'type'>): boolean {
  return type === 'barcode' || type === 'qrcode'
}
