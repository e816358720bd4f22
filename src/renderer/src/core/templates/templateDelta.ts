import type { Template } from '../document/records'

/** What one edit changed, with both sides, so that it can be taken back and made again. */
export interface TemplateDelta {
  readonly changes: readonly TemplateChange[]
  /** Both null while the order stays. */
  readonly orderBefore: readonly string[] | null
  readonly orderAfter: readonly string[] | null
  readonly activeBefore: string
  readonly activeAfter: string
}

export interface TemplateChange {
  readonly id: string
  /** Null for an added template. */
  readonly before: Template | null
  /** Null for a removed template. */
  readonly after: Template | null
}

export type DeltaSide = 'before' | 'after'

/** Templates that the delta does not name stay the same objects. */
export function replayDelta(
  templates: readonly Template[],
  delta: TemplateDelta,
  side: DeltaSide,
): Template[] {
  const byId = new Map(templates.map((template) => [template.id, template]))
  for (const change of delta.changes) {
    const template = change[side]
    if (template) byId.set(change.id, template)
    else byId.delete(change.id)
  }
  const order = side === 'after' ? delta.orderAfter : delta.orderBefore
  const ids = order ?? templates.map(({ id }) => id)
  return ids.flatMap((id) => byId.get(id) ?? [])
}

/** The delta of two edits in a row. */
export function joinDeltas(first: TemplateDelta, next: TemplateDelta): TemplateDelta {
  const later = new Map(next.changes.map((change) => [change.id, change]))
  const known = new Set(first.changes.map(({ id }) => id))
  const continued = first.changes.map((change) => {
    const { after } = later.get(change.id) ?? change
    return { ...change, after }
  })
  return {
    changes: [...continued, ...next.changes.filter(({ id }) => !known.has(id))],
    orderBefore: first.orderBefore ?? next.orderBefore,
    orderAfter: next.orderAfter ?? first.orderAfter,
    activeBefore: first.activeBefore,
    activeAfter: next.activeAfter,
  }
}

/** Whatever time the templates say that they were changed. */
export function isEmptyDelta({ changes, orderBefore }: TemplateDelta): boolean {
  return (
    orderBefore === null &&
    changes.every(({ before, after }) => before && after && isSameContent(before, after))
  )
}

/** Compares element by element: most are the same objects and need no text. */
function isSameContent(before: Template, after: Template): boolean {
  const { elements: elementsBefore, updatedAt: _, ...fieldsBefore } = before
  const { elements, updatedAt: __, ...fields } = after
  return (
    isSameText(fieldsBefore, fields) &&
    elements.length === elementsBefore.length &&
    elements.every((element, index) => isSameText(element, elementsBefore[index]))
  )
}

export function isSameText(left: unknown, right: unknown): boolean {
  return left === right || JSON.stringify(left) === JSON.stringify(right)
}
