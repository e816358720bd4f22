/** The digits of the symbologies whose last one is a check digit, with it. */
export const LENGTHS_WITH_CHECK_DIGIT = { ean13: 13, upca: 12, itf14: 14 } as const

/** The last digit of an EAN, UPC, ITF-14 or SSCC number, from the digits before it. */
export function calculateGs1CheckDigit(digits: string): string {
  const sum = [...digits]
    .toReversed()
    .reduce((total, digit, place) => total + Number(digit) * (place % 2 === 0 ? 3 : 1), 0)
  return String((10 - (sum % 10)) % 10)
}
