import type { PrintLog } from '../document/records'

/** Labels of a job that its office has changed since: a reprint gives them as they are now. */
export interface ChangedLabels {
  readonly rowIds: ReadonlySet<string>
  readonly templateIds: ReadonlySet<string>
}

export function readChangedLabels({ changedRowIds, changedTemplateIds }: PrintLog): ChangedLabels {
  return { rowIds: textsOf(changedRowIds), templateIds: textsOf(changedTemplateIds) }
}

/** What was changed before stays changed. */
export function withChangedLabels(log: PrintLog, { rowIds, templateIds }: ChangedLabels): PrintLog {
  const before = readChangedLabels(log)
  const changedRowIds = log.rowIds.filter((id) => rowIds.has(id) || before.rowIds.has(id))
  const changedTemplateIds = [...new Set([...before.templateIds, ...templateIds])]
  return {
    ...log,
    ...(changedRowIds.length > 0 && { changedRowIds }),
    ...(changedTemplateIds.length > 0 && { changedTemplateIds }),
  }
}

function textsOf(value: unknown): ReadonlySet<string> {
  const entries: unknown[] = Array.isArray(value) ? value : []
  return new Set(entries.filter((entry) => typeof entry === 'string'))
}
