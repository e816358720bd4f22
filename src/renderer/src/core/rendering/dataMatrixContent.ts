import { scene } from '@/config/scene'

/** What the largest symbol holds in the densest encoding of each kind of text. */
const CAPACITIES = [
  { pattern: /^[0-9]+$/, limit: 3116, unit: '位数字' },
  { pattern: /^[ -~]+$/, limit: 2335, unit: '个半角字符' },
]
const MAX_BYTES = 1556

/** Why the text cannot be printed as Data Matrix, or null. */
export function validateDataMatrix(value: string): string | null {
  const tooLong = scene.barcode.validation.dataMatrixTooLong
  const capacity = CAPACITIES.find(({ pattern }) => pattern.test(value))
  if (capacity) {
    return value.length <= capacity.limit ? null : tooLong(capacity.limit, capacity.unit)
  }
  const bytes = new TextEncoder().encode(value).length
  return bytes <= MAX_BYTES ? null : tooLong(MAX_BYTES, '字节')
}
