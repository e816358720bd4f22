import { scene } from '@/config/scene'
import type { BarcodeSymbology } from '../document/records'
import { validateDataMatrix } from './dataMatrixContent'
import { calculateGs1CheckDigit, LENGTHS_WITH_CHECK_DIGIT } from './gs1CheckDigit'
import { validateGs1128 } from './gs1Content'

export interface BarcodeValidationSettings {
  /** Absent counts as true. */
  readonly autoCompleteCheckDigit?: boolean
}

interface BarcodeValidationResult {
  readonly valid: boolean
  /** The content to encode: with the check digit that was added, else unchanged. */
  readonly completedValue: string
  readonly autoCompleted: boolean
  /** For the user, when the content is not valid. */
  readonly reason: string | null
}

const CODE39_PATTERN = /^[0-9A-Z \-.$/+%]+$/

const texts = scene.barcode.validation

/** Whatever else a symbology cannot hold shows when the barcode is drawn. */
export function validateBarcode(
  symbology: BarcodeSymbology,
  value: string,
  { autoCompleteCheckDigit = true }: BarcodeValidationSettings = {},
): BarcodeValidationResult {
  if (value === '') return verdict(value, texts.empty(symbology))
  switch (symbology) {
    case 'ean13':
    case 'upca':
    case 'itf14':
      return validateCheckDigitBarcode(symbology, value, autoCompleteCheckDigit)
    case 'code39':
      return verdict(value, CODE39_PATTERN.test(value) ? null : texts.code39Characters)
    case 'gs1128':
      return verdict(value, validateGs1128(value))
    case 'datamatrix':
      return verdict(value, validateDataMatrix(value))
    case 'code128':
      return verdict(value, null)
  }
}

/** Whether a number is taken for one without its check digit. */
export function completesShortCode(symbology: BarcodeSymbology, value: string): boolean {
  return validateBarcode(symbology, value).autoCompleted
}

/** A 0 in front changes no check digit: the last digit of a whole number still is the right one. */
export function lacksOnlyItsZero(value: string): boolean {
  return value.endsWith(calculateGs1CheckDigit(value.slice(0, -1)))
}

function validateCheckDigitBarcode(
  symbology: keyof typeof LENGTHS_WITH_CHECK_DIGIT,
  value: string,
  autoCompleteCheckDigit: boolean,
): BarcodeValidationResult {
  const fullLength = LENGTHS_WITH_CHECK_DIGIT[symbology]
  const shortLength = fullLength - 1
  if (!/^[0-9]+$/.test(value)) return verdict(value, texts.digitsOnly(symbology))
  if (value.length === shortLength) {
    if (!autoCompleteCheckDigit) {
      return verdict(value, texts.checkDigitRequired(symbology, fullLength))
    }
    const completedValue = value + calculateGs1CheckDigit(value)
    return { valid: true, completedValue, autoCompleted: true, reason: null }
  }
  if (value.length !== fullLength) {
    return verdict(value, texts.exactLength(symbology, shortLength, fullLength))
  }
  const expected = calculateGs1CheckDigit(value.slice(0, -1))
  const mismatch = texts.checkDigitMismatch(symbology, Number(expected))
  return verdict(value, value.endsWith(expected) ? null : mismatch)
}

function verdict(value: string, reason: string | null): BarcodeValidationResult {
  return { valid: reason === null, completedValue: value, autoCompleted: false, reason }
}
