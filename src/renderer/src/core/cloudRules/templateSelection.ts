import { MAX_DISTRIBUTION_TEMPLATES } from '@/config/cloudLimits'

type TemplateSelectionProblem =
  { kind: 'none' } | { kind: 'tooMany'; max: number } | { kind: 'duplicateName'; name: string }

/** In the project's order: the first is the primary template, whichever is active. */
export function orderedTemplateSelection<Template extends { id: string }>(
  templates: readonly Template[],
  tickedIds: ReadonlySet<string>,
): Template[] {
  return templates.filter(({ id }) => tickedIds.has(id))
}

/** Why the ticked templates cannot go out as one distribution; null when they can. */
export function templateSelectionProblem(
  templates: readonly { id: string; name: string }[],
  tickedIds: ReadonlySet<string>,
): TemplateSelectionProblem | null {
  const names = orderedTemplateSelection(templates, tickedIds).map(({ name }) => name.trim())
  if (names.length === 0) return { kind: 'none' }
  if (names.length > MAX_DISTRIBUTION_TEMPLATES) {
    return { kind: 'tooMany', max: MAX_DISTRIBUTION_TEMPLATES }
  }
  const repeated = names.find((name, index) => names.indexOf(name) < index)
  return repeated === undefined ? null : { kind: 'duplicateName', name: repeated }
}
