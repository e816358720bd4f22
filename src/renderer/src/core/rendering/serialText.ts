/** Zeros fill up to the length, behind the sign; a longer number is never cut. */
export function padSerial(value: number, length: number): string {
  if (!Number.isFinite(value)) return ''
  const digits = String(Math.abs(value)).padStart(length, '0')
  return value < 0 ? `-${digits}` : digits
}
