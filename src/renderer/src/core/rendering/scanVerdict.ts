import type { BarcodeSymbology } from '../document/records'
import { validateBarcode } from './barcodeContent'
import { GROUP_SEPARATOR, isScannedGs1128 } from './gs1Content'
import type { ExpectedScanValue, ScanCheckBatch, ScanCheckPiece } from './scanExpectations'

export type ScanCheckOutcome =
  | { readonly kind: 'matched'; readonly piece: ScanCheckPiece; readonly duplicate: boolean }
  | { readonly kind: 'not-in-batch' }
  | { readonly kind: 'invalid-format' }

/** Pieces with equal barcodes match one after the other; the caller notes each matched key. */
export function checkScannedValue(
  batch: ScanCheckBatch,
  scanned: string,
  matchedKeys: ReadonlySet<string>,
): ScanCheckOutcome {
  const candidates = batch.pieces.filter(({ values }) =>
    values.some((expected) => isReadAs(expected, scanned)),
  )
  const unmatched = candidates.find(({ key }) => !matchedKeys.has(key))
  if (unmatched) return { kind: 'matched', piece: unmatched, duplicate: false }
  const [first] = candidates
  if (first) return { kind: 'matched', piece: first, duplicate: true }

  const strict = { autoCompleteCheckDigit: false }
  const isWellFormed = batch.symbologies.some(
    (symbology) =>
      validateBarcode(symbology, withOwnDigits(symbology, scanned), strict).valid ||
      (symbology === 'gs1128' && isScannedGs1128(scanned)),
  )
  return { kind: isWellFormed ? 'not-in-batch' : 'invalid-format' }
}

/**
 * A GS1-128 symbol holds its identifiers without parentheses, and a separator behind each part of
 * variable length: scanners differ in what they pass on.
 */
function isReadAs({ value, symbology }: ExpectedScanValue, scanned: string): boolean {
  if (scanned === value || withOwnDigits(symbology, scanned) === value) return true
  if (symbology !== 'gs1128') return false
  return scanned.replaceAll(GROUP_SEPARATOR, '') === value.replace(/[()]/g, '')
}

/** UPC-A is EAN-13 beginning with 0: scanners pass on either with or without that digit. */
function withOwnDigits(symbology: BarcodeSymbology, scanned: string): string {
  if (symbology === 'upca') return scanned.replace(/^0(?=[0-9]{12}$)/, '')
  if (symbology === 'ean13') return scanned.replace(/^(?=[0-9]{12}$)/, '0')
  return scanned
}
