import type { ColumnRef, LabelElement, Template } from '../document/records'
import { clone } from '../identifiers'
import type { FollowBinding } from './bindingFollower'
import {
  bindingOf,
  columnKeyHolderAt,
  walkColumnKeys,
  type ColumnKeyHolder,
  type HolderPath,
} from './columnKeyHolders'

/** What one rewrite of bindings changed, so that its undo can give back each exact one. */
export interface ColumnKeyRemap {
  /** What every element was that the templates and the undo history held then, by what it became. */
  readonly originals: WeakMap<LabelElement, LabelElement>
  /** Those that changed, where one that was edited since finds itself again. */
  readonly rewritten: readonly RewrittenElement[]
}

interface RewrittenElement {
  readonly templateId: string
  readonly before: LabelElement
  readonly after: LabelElement
}

export type RewriteElement = (element: LabelElement, templateId: string) => LabelElement

/** States share templates and elements. They still do after this, and what stays is not copied. */
export function rewriteElements(rewrite: RewriteElement): (template: Template) => Template {
  const templates = new Map<Template, Template>()
  const elements = new Map<LabelElement, LabelElement>()

  function rewriteElement(element: LabelElement, templateId: string): LabelElement {
    const result = elements.get(element) ?? rewrite(element, templateId)
    elements.set(element, result)
    return result
  }

  function rewriteTemplate(template: Template): Template {
    const rewritten = template.elements.map((element) => rewriteElement(element, template.id))
    const isChanged = rewritten.some((element, index) => element !== template.elements[index])
    return isChanged ? { ...template, elements: rewritten } : template
  }

  return (template) => {
    const result = templates.get(template) ?? rewriteTemplate(template)
    templates.set(template, result)
    return result
  }
}

/** Both hold the states of the same templates in the same order. */
export function recordRemap(
  before: readonly Template[],
  after: readonly Template[],
): ColumnKeyRemap {
  const originals = new WeakMap<LabelElement, LabelElement>()
  const rewritten: RewrittenElement[] = []
  const originalTemplates = new Map(after.map((template, index) => [template, before[index]]))
  for (const [{ id: templateId, elements }, original] of originalTemplates) {
    elements.forEach((element, index) => {
      const elementBefore = original?.elements[index]
      if (!elementBefore || originals.has(element)) return
      originals.set(element, elementBefore)
      if (element === elementBefore) return
      rewritten.push({ templateId, before: elementBefore, after: element })
    })
  }
  return { originals, rewritten }
}

export function remapElement(element: LabelElement, follow: FollowBinding): LabelElement {
  return withBindings(element, (holder) => follow(bindingOf(holder)))
}

/**
 * An element of the time of the rewrite is again what it was. In one edited since, holders that
 * still have the rewritten binding get their old one back; the others were bound since and move back
 * with the columns.
 */
export function restoreElement(
  element: LabelElement,
  templateId: string,
  { originals, rewritten }: ColumnKeyRemap,
  follow: FollowBinding,
): LabelElement {
  const original = originals.get(element)
  if (original) return original

  const earlier = rewritten.filter(
    (one) => one.templateId === templateId && one.after.id === element.id,
  )
  return withBindings(element, (holder, path) => {
    const match = earlier.find(({ after }) => isSameBinding(holder, after, path))
    const holderBefore = columnKeyHolderAt(match?.before.source, path)
    return holderBefore ? bindingOf(holderBefore) : follow(bindingOf(holder))
  })
}

function isSameBinding(holder: ColumnKeyHolder, { source }: LabelElement, path: HolderPath) {
  const other = columnKeyHolderAt(source, path)
  return other?.columnKey === holder.columnKey && other.columnName === holder.columnName
}

/** The element itself when every binding stays. */
function withBindings(
  element: LabelElement,
  bindingFor: (holder: ColumnKeyHolder, path: HolderPath) => ColumnRef,
): LabelElement {
  let isChanged = false
  const copy = { ...element, ...clone({ source: element.source }) }
  walkColumnKeys(copy.source, [], (holder, path) => {
    const before = bindingOf(holder)
    const { columnKey, columnName } = bindingFor(holder, path)
    if (columnKey === before.columnKey && columnName === before.columnName) return
    Object.assign(holder, { columnKey, columnName })
    isChanged = true
  })
  return isChanged ? copy : element
}
