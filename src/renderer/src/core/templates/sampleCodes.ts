import { scene } from '@/config/scene'
import type { LabelElement } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'

/**
 * The codes that still hold the digits with which a new one begins. On a label of its own they would
 * be a choice; printed with rows they are on every garment of the order.
 */
export function sampleCodes(elements: readonly LabelElement[]): LabelElement[] {
  return elements.filter(
    ({ source, ...element }) =>
      isCodeElement(element) &&
      source.mode === 'static' &&
      source.value === scene.designer.barcode.defaultValue,
  )
}
