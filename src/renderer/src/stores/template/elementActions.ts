/*
 * Turns each request about elements into a single commit on the active template and passes on
 * whether it took effect. The work happens on a draft, where a new element list replaces the old
 * one. Requests that name no elements are answered before a commit is tried. Changes to properties
 * also carry a key by which successive edits can be merged into one step.
 */
import { appConfig } from '@/config/appConfig'
import { designerOperationTexts } from '@/config/designerOperationTexts'
import { scene } from '@/config/scene'
import type { ElementType, LabelElement } from '@/core/document/records'
import {
  assertSupportedType,
  normalizeElement,
  type ElementPatch,
} from '@/core/elements/normalizeElement'
import { copyElements } from '@/core/templates/copyElements'
import { newElement, type ElementInit } from '@/core/templates/newElement'
import { patchElements } from '@/core/templates/patchElements'
import { byStacking } from '@/core/templates/stacking'
import type { TemplateDocument } from './templateDocument'

interface UpdateOptions {
  /** False keeps the edit a step of its own. */
  mergeable?: boolean
}

/** Adding, changing, copying and removing elements of the active template. */
export function elementActions({ commit }: TemplateDocument) {
  function addElement(type: ElementType, x: number, y: number, init: ElementInit = {}): boolean {
    assertSupportedType(type)
    return commit(scene.designer.elementNames[type], (draft) => {
      const { id, elements } = draft.current()
      const added = normalizeElement(newElement(type, { x, y }, init, elements))
      draft.edit(id, { elements: [...elements, added] })
    })
  }

  function updateElement(id: string, patch: ElementPatch, options?: UpdateOptions): boolean {
    return updateElements([id], patch, options)
  }

  function updateElements(
    ids: readonly string[],
    patch: ElementPatch,
    { mergeable = true }: UpdateOptions = {},
  ): boolean {
    // The set drops repeated ids, so a list that names one element twice still counts as one
    // element and stays mergeable.
    const [first, ...others] = new Set(ids)
    if (first === undefined) return false
    const isMergeable = mergeable && others.length === 0
    // Made of the element and the sorted property names: a patch of y and x on e1 gives
    // element:e1:x,y in either order. Changing another property or another element gives a
    // different key.
    const mergeKey = `element:${first}:${Object.keys(patch).toSorted().join(',')}`
    return commit(
      scene.designer.properties,
      (draft) => patchElements(draft, ({ id }) => (ids.includes(id) ? patch : undefined)),
      { mergeKey: isMergeable ? mergeKey : null },
    )
  }

  function removeElements(ids: readonly string[]): boolean {
    if (ids.length === 0) return false
    return commit(designerOperationTexts.deleteElements, (draft) => {
      const { id: templateId, elements } = draft.current()
      draft.update(templateId, { elements: elements.filter(({ id }) => !ids.includes(id)) })
    })
  }

  function duplicateElements(ids: readonly string[]): boolean {
    if (ids.length === 0) return false
    return commit(designerOperationTexts.duplicateElements, (draft) => {
      const { id: templateId, elements } = draft.current()
      // Numbers follow the order in the template, not that of the ids: copies of Logo and Text are
      // named Logo 1 and Text 2.
      const sources = elements
        .filter(({ id }) => ids.includes(id))
        .map((source, index) => ({ ...source, name: `${source.name} ${index + 1}` }))
      const copies = copyElements(sources, appConfig.designerPasteOffsetMm, elements)
      draft.update(templateId, { elements: [...elements, ...copies] })
    })
  }

  /** The new ids from the lowest element up; none when nothing was pasted. */
  function pasteElements(snapshots: readonly LabelElement[], offsetMm: number): string[] {
    // An offset of NaN or infinity is turned away here, before it can enter the position of a
    // copy.
    if (snapshots.length === 0 || !Number.isFinite(offsetMm)) return []
    // Filled inside the commit and read after it, since commit itself answers only whether it
    // succeeded.
    let copies: LabelElement[] = []
    const isCommitted = commit(designerOperationTexts.pasteElements, (draft) => {
      const { id: templateId, elements } = draft.current()
      // Sorts into a new array, so the caller's snapshots keep their order. The answered ids are
      // read from these copies.
      copies = copyElements(snapshots.toSorted(byStacking), offsetMm, elements)
      draft.update(templateId, { elements: [...elements, ...copies] })
    })
    return isCommitted ? copies.map(({ id }) => id) : []
  }

  return {
    addElement,
    updateElement,
    updateElements,
    removeElements,
    duplicateElements,
    pasteElements,
  }
}
