import type { LabelElement } from '@/core/document/records'

const DRAWN_RECORDS = ['source', 'text', 'barcode', 'qrcode', 'shape', 'image'] as const

/** The same but for its place: it need not be fitted, encoded or measured again. */
export function looksAlike(a: LabelElement, b: LabelElement): boolean {
  if (a === b) return true
  if (a.type !== b.type || a.name !== b.name) return false
  if (a.width !== b.width || a.height !== b.height) return false
  return DRAWN_RECORDS.every((key) => hasSameFields(a[key], b[key]))
}

function hasSameFields(a: object | undefined, b: object | undefined): boolean {
  if (a === b) return true
  if (!a || !b || Object.keys(a).length !== Object.keys(b).length) return false
  return Object.entries(a).every(([key, value]) => value === Reflect.get(b, key))
}
