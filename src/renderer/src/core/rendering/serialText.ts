import { SettingError } from './settingError'

/** Far more than a label holds; millions of zeros would take seconds to measure. */
const MAX_PAD_LENGTH = 1000

/** Zeros fill up to the length, behind the sign; a longer number is never cut. */
export function padSerial(value: number, length: number): string {
  if (!Number.isFinite(value)) return ''
  if (length > MAX_PAD_LENGTH) {
    throw new SettingError(`流水号位数不能超过 ${MAX_PAD_LENGTH}，当前值 ${length}`)
  }
  const digits = String(Math.abs(value)).padStart(length, '0')
  return value < 0 ? `-${digits}` : digits
}
