import type { SerialSource } from '../document/records'

/**
 * The number of one piece. The binary sum of 0.1 and 2 × 0.1 is a little above 0.3, so the result
 * has no more decimals than its start and step.
 */
export function serialValue(start: number, step: number, index: number): number {
  const decimals = Math.max(decimalsOf(start), decimalsOf(step))
  const sum = start + step * index
  return decimals === 0 ? sum : Number(sum.toFixed(decimals)) + 0
}

/** The first place whose number is as far as this one. */
export function placeOfNumber(
  { start, step }: Pick<SerialSource, 'start' | 'step'>,
  value: number,
): number {
  // A tenth has no exact binary form: three of them may be a little more than 0.3.
  return Math.max(0, Math.ceil((value - start) / step - 1e-9))
}

/** `toFixed` takes no more than 100. */
const MAX_DECIMALS = 100

/** The decimals of the shortest text of a number, which may be "1.5e-7". */
function decimalsOf(value: number): number {
  const [digits = '', exponent = '0'] = String(value).split('e')
  const fraction = digits.split('.')[1] ?? ''
  return Math.min(MAX_DECIMALS, Math.max(0, fraction.length - Number(exponent)))
}
