import type { ElementType, LabelElement } from '@/core/document/records'

const CONTENT_TYPES: readonly ElementType[] = ['text', 'field', 'barcode', 'qrcode']

/** Shapes and pictures look the same on every label: they have no source and are never empty. */
export function hasContent({ type }: LabelElement): boolean {
  return CONTENT_TYPES.includes(type)
}
