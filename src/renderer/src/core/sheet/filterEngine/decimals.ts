/**
 * A number as it was written, digit by digit: article codes of twenty digits would not keep their
 * order as floating-point numbers.
 */
export interface ParsedDecimal {
  /** 0 exactly for a value of zero. */
  readonly sign: -1 | 0 | 1
  /** Without leading zeros; "0" for none. */
  readonly integer: string
  /** Without trailing zeros. */
  readonly fraction: string
}

const DECIMAL_PATTERN = /^([+-]?)(?:([0-9]+)(?:\.([0-9]*))?|\.([0-9]+))$/

/** Null for anything but a plain decimal: exponents, separators and full-width digits are text. */
export function decimalValue(text: string): ParsedDecimal | null {
  const match = DECIMAL_PATTERN.exec(text.trim())
  if (!match) return null
  const [, writtenSign, digits = '0', digitsAfterPoint, bareFraction] = match
  const integer = digits.replace(/^0+(?=.)/, '')
  const fraction = (digitsAfterPoint ?? bareFraction ?? '').replace(/0+$/, '')
  const isZero = integer === '0' && fraction === ''
  return { sign: isZero ? 0 : writtenSign === '-' ? -1 : 1, integer, fraction }
}

export function compareDecimals(a: ParsedDecimal, b: ParsedDecimal): number {
  if (a.sign !== b.sign) return a.sign - b.sign
  return a.sign * compareMagnitude(a, b)
}

function compareMagnitude(a: ParsedDecimal, b: ParsedDecimal): number {
  return (
    a.integer.length - b.integer.length ||
    compareDigits(a.integer, b.integer) ||
    // No fraction ends in a zero, so the one that goes on is the larger.
    compareDigits(a.fraction, b.fraction)
  )
}

function compareDigits(a: string, b: string): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}
