/*
 * Swaps column-bound sources for static placeholder text, so that a label can be drawn without a
 * row. Changed elements are copies; the input stays untouched.
 */
import { scene } from '@/config/scene'
import type { LabelElement } from '@/core/document/records'
import { isKnownElement } from '@/core/elements/isKnownElement'

/** The layout of a label for which the sheet has no data yet. */
export function elementsForPlaceholder(elements: readonly LabelElement[]): LabelElement[] {
  return elements.map((element) => {
    // The kind is tested first, since an unknown element may have no source to read.
    if (!isKnownElement(element) || element.source.mode !== 'column') return element
    const { columnName, prefix, suffix, emptyBehavior } = element.source
    const value =
      element.type === 'field'
        ? scene.designer.fieldPlaceholder(columnName)
        : scene.controlBar.previewCodePlaceholder
    return { ...element, source: { mode: 'static', value, prefix, suffix, emptyBehavior } }
  })
}
