import type { LabelElement, Template } from '../document/records'
import { clone } from '../identifiers'
import {
  columnKeyHolderAt,
  walkColumnKeys,
  type ColumnKeyHolder,
  type HolderPath,
} from './columnKeyHolders'

/** What one rewrite of column keys changed, so that its undo can give back each exact key. */
export interface ColumnKeyRemap {
  /** For elements edited since, which are found again by their place. */
  readonly live: readonly ColumnKeyChange[]
  /** What every element was that the templates and the undo history held then, by what it became. */
  readonly originals: WeakMap<LabelElement, LabelElement>
}

export interface ColumnKeyChange {
  readonly templateId: string
  readonly elementId: string
  readonly path: HolderPath
  readonly before: string
  readonly after: string
}

export interface TemplateStates {
  readonly live: readonly Template[]
  /** What the undo history holds. */
  readonly past: readonly Template[]
}

/** From one column key to another; "" for a column that goes leaves its fields bound to nothing. */
export type MapColumnKey = (columnKey: string) => string

export type RewriteElement = (element: LabelElement, templateId: string) => LabelElement

/** Elements in several states of a template stay shared, and what does not change stays as it is. */
export function rewriteElements(rewrite: RewriteElement): (template: Template) => Template {
  const rewritten = new Map<LabelElement, LabelElement>()
  return (template) => {
    const elements = template.elements.map((element) => {
      const result = rewritten.get(element) ?? rewrite(element, template.id)
      rewritten.set(element, result)
      return result
    })
    const isChanged = elements.some((element, index) => element !== template.elements[index])
    return isChanged ? { ...template, elements } : template
  }
}

/** Both hold the same templates in the same order. */
export function recordRemap(before: TemplateStates, after: TemplateStates): ColumnKeyRemap {
  const elementsBefore = elementsOf(before)
  const pairs = elementsOf(after).map(
    (element, index) => [element, elementsBefore[index] ?? element] as const,
  )
  const originals = new WeakMap(pairs)
  return { live: after.live.flatMap((template) => keyChanges(template, originals)), originals }
}

function elementsOf({ live, past }: TemplateStates): LabelElement[] {
  return [...live, ...past].flatMap(({ elements }) => elements)
}

function keyChanges(
  { id: templateId, elements }: Template,
  originals: ColumnKeyRemap['originals'],
): ColumnKeyChange[] {
  const changes: ColumnKeyChange[] = []
  for (const element of elements) {
    const elementId = element.id
    const original = originals.get(element)?.source
    walkColumnKeys(original, [], ({ columnKey: before }, path) => {
      const after = columnKeyHolderAt(element.source, path)?.columnKey
      if (after === undefined || after === before) return
      changes.push({ templateId, elementId, path, before, after })
    })
    // Holders without a key are passed over above: a binding check may have bound them.
    walkColumnKeys(element.source, [], ({ columnKey: after }, path) => {
      const before = columnKeyHolderAt(original, path)?.columnKey
      if (before === '') changes.push({ templateId, elementId, path, before, after })
    })
  }
  return changes
}

export function remapElement(element: LabelElement, mapKey: MapColumnKey): LabelElement {
  return editCopy(element, ({ source }) =>
    walkColumnKeys(source, [], (holder) => {
      holder.columnKey = mapKey(holder.columnKey)
    }),
  )
}

/**
 * An element of the time of the rewrite is again what it was. In one edited since, holders that
 * still have the rewritten key get their old one back; the others were bound since and move back
 * with the columns.
 */
export function restoreElement(
  element: LabelElement,
  templateId: string,
  { live, originals }: ColumnKeyRemap,
  inverseKey: MapColumnKey,
): LabelElement {
  const original = originals.get(element)
  if (original) return original

  const changes = live.filter(
    (change) => change.templateId === templateId && change.elementId === element.id,
  )
  return editCopy(element, ({ source }) => {
    const restored = new Set<ColumnKeyHolder>()
    for (const { path, before, after } of changes) {
      const holder = columnKeyHolderAt(source, path)
      if (holder?.columnKey !== after) continue
      holder.columnKey = before
      restored.add(holder)
    }
    walkColumnKeys(source, [], (holder) => {
      if (!restored.has(holder)) holder.columnKey = inverseKey(holder.columnKey)
    })
  })
}

/** The element itself when the edit changes nothing. */
function editCopy(element: LabelElement, edit: (copy: LabelElement) => void): LabelElement {
  const copy = clone(element)
  edit(copy)
  return JSON.stringify(copy) === JSON.stringify(element) ? element : copy
}
