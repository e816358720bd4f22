import type { Template } from '../document/records'
import { now } from '../identifiers'
import { isSameText, type TemplateChange, type TemplateDelta } from './templateDelta'

/**
 * The templates while one edit works on them. Records are replaced, never changed in place: the
 * undo history and the screens hold the old ones.
 */
export class TemplateDraft {
  private readonly originals: ReadonlyMap<string, Template>
  private readonly drafts = new Map<string, Template>()
  private order: readonly string[]
  activeTemplateId: string

  constructor(
    templates: readonly Template[],
    private readonly activeBefore: string,
  ) {
    this.originals = new Map(templates.map((template) => [template.id, template]))
    this.order = [...this.originals.keys()]
    this.activeTemplateId = activeBefore
  }

  get templates(): Template[] {
    return this.order.flatMap((id) => this.drafts.get(id) ?? this.originals.get(id) ?? [])
  }

  /** The active template. */
  current(): Template {
    const template = this.templates.find(({ id }) => id === this.activeTemplateId)
    if (!template) throw new Error('没有活动模板')
    return template
  }

  edit(id: string, fields: Partial<Template>): void {
    const template = this.templates.find((candidate) => candidate.id === id)
    if (template) this.drafts.set(id, { ...template, ...fields })
  }

  /** An edit that the template's time of change tells. */
  update(id: string, fields: Partial<Template>): void {
    this.edit(id, { ...fields, updatedAt: now() })
  }

  add(template: Template): void {
    this.drafts.set(template.id, template)
    this.order = [...this.order, template.id]
  }

  remove(id: string): void {
    this.drafts.delete(id)
    this.order = this.order.filter((other) => other !== id)
  }

  delta(): TemplateDelta {
    const orderBefore = [...this.originals.keys()]
    const isReordered = !isSameText(orderBefore, this.order)
    const ids = new Set([...orderBefore, ...this.drafts.keys()])
    return {
      changes: [...ids].flatMap((id) => this.changeOf(id) ?? []),
      orderBefore: isReordered ? orderBefore : null,
      orderAfter: isReordered ? this.order : null,
      activeBefore: this.activeBefore,
      activeAfter: this.activeTemplateId,
    }
  }

  private changeOf(id: string): TemplateChange | undefined {
    const before = this.originals.get(id) ?? null
    const after = this.order.includes(id) ? (this.drafts.get(id) ?? before) : null
    return before === after ? undefined : { id, before, after }
  }
}
