import { roundDecimals } from '@/core/units'

/** Lengths are kept to a hundredth of a millimetre and shown to a tenth. */
const LENGTH_DECIMALS = 2
const SHOWN_LENGTH_DECIMALS = 1

/** What may still become a number while it is being typed. */
const UNFINISHED_NUMBERS = ['', '-', '.', '-.', '+']

/** `decimals` absent: the value is a length in millimetres. */
interface NumberRules {
  readonly min?: number
  readonly max?: number
  readonly decimals?: number
}

export function formatNumber(value: number, { decimals }: NumberRules = {}): string {
  if (decimals !== undefined) return value.toFixed(decimals)
  return roundDecimals(value, SHOWN_LENGTH_DECIMALS).toFixed(SHOWN_LENGTH_DECIMALS)
}

/** Clamped first; a minimum above the maximum gives way to it. */
export function fitNumber(value: number, { min, max, decimals }: NumberRules): number {
  const atLeastMin = min === undefined ? value : Math.max(min, value)
  const clamped = max === undefined ? atLeastMin : Math.min(max, atLeastMin)
  return roundDecimals(clamped, decimals ?? LENGTH_DECIMALS)
}

/** Numbers beyond the whole ones that can be told apart would overflow as soon as they are scaled. */
export function readNumber(text: string): number | null {
  // As a Chinese input method writes digits and the point.
  const plain = text.replace(/[０-９．－]/g, (sign) => sign.normalize('NFKC')).replace('。', '.')
  const value = Number(plain)
  return text.trim() !== '' && Math.abs(value) <= Number.MAX_SAFE_INTEGER ? value : null
}

export function isUnfinishedNumber(text: string): boolean {
  return UNFINISHED_NUMBERS.includes(text.trim())
}
