import type { LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { patchElement, type ElementPatch } from '../elements/normalizeElement'
import type { TemplateDraft } from './templateDraft'

/** Edits elements of the active template; those of unknown kinds stay as their file has them. */
export function patchElements(
  draft: TemplateDraft,
  patchFor: (element: LabelElement) => ElementPatch | undefined,
): void {
  const { id, elements } = draft.current()
  const patched = elements.map((element) => {
    const patch = isKnownElement(element) ? patchFor(element) : undefined
    return patch ? patchElement(element, patch) : element
  })
  draft.update(id, { elements: patched })
}
