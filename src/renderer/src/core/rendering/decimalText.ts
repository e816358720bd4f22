import { SettingError } from './settingError'

const MAX_DECIMALS = 20

/** Many countries write twelve and a half as 12,50, which is not 1250. */
const DECIMAL_COMMA = /,[0-9]{1,2}$/

/**
 * A price as labels show it, or null when the input is no plain number. The digits are never made a
 * binary fraction: 1.005 is exactly half way and becomes 1.01.
 */
export function formatDecimal(
  input: string,
  decimals: number,
  thousandsSeparator: boolean,
): string | null {
  if (!Number.isInteger(decimals) || decimals < 0 || decimals > MAX_DECIMALS) {
    throw new SettingError(`价格小数位必须是 0–${MAX_DECIMALS} 的整数`)
  }
  const text = input.trim()
  const match = /^([+-]?)([0-9]+)(?:\.([0-9]*))?$/.exec(text.replaceAll(',', ''))
  if (!match || DECIMAL_COMMA.test(text)) return null
  const [, sign, integer = '', fraction = ''] = match

  const kept = BigInt(integer + fraction.slice(0, decimals).padEnd(decimals, '0'))
  const units = (fraction[decimals] ?? '0') >= '5' ? kept + 1n : kept
  const digits = units.toString().padStart(decimals + 1, '0')
  const whole = digits.slice(0, digits.length - decimals)
  return [
    sign === '-' && units !== 0n ? '-' : '',
    thousandsSeparator ? groupThousands(whole) : whole,
    decimals > 0 ? `.${digits.slice(-decimals)}` : '',
  ].join('')
}

function groupThousands(digits: string): string {
  return digits.replace(/\B(?=(?:[0-9]{3})+$)/g, ',')
}
