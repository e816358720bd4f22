import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { loggedTemplateIds } from './loggedLabels'
import { unsentLabels } from './unsentLabels'

interface ReprintItem {
  rowId: string
  /** In the sheet as it is now; null when it is gone. */
  rowIndex: number | null
  /** Planned for one template. */
  originalQty: number
  /** It received all its labels. */
  submitted: boolean
}

interface ReprintResolution {
  items: ReprintItem[]
  missingRowIds: string[]
  templateStatus: 'same' | 'modified' | 'deleted'
}

type DatedTemplate = Pick<Template, 'id' | 'updatedAt'>

/** Holds a record against the sheet and the templates of today. */
export function resolve(
  log: PrintLog,
  logs: readonly PrintLog[],
  rows: readonly { readonly id: string }[],
  templates: readonly DatedTemplate[],
): ReprintResolution {
  const indexById = new Map(rows.map(({ id }, index) => [id, index]))
  const unsent = unsentLabels(log, logs)
  const templateIds = loggedTemplateIds(log)
  const items = log.rowIds.map((rowId, position) => ({
    rowId,
    rowIndex: indexById.get(rowId) ?? null,
    originalQty: quantityAt(log, position),
    submitted: templateIds.every((id) => unsent(rowId, id) === 0),
  }))
  return {
    items,
    missingRowIds: items.filter(({ rowIndex }) => rowIndex === null).map(({ rowId }) => rowId),
    templateStatus: statusOf(log, templateIds, templates),
  }
}

function statusOf(
  { startedAt }: PrintLog,
  templateIds: readonly string[],
  templates: readonly DatedTemplate[],
): ReprintResolution['templateStatus'] {
  const found = templateIds.flatMap((id) => templates.find((template) => template.id === id) ?? [])
  if (found.length < templateIds.length) return 'deleted'
  const isModified = ({ updatedAt }: DatedTemplate) => Date.parse(updatedAt) > Date.parse(startedAt)
  return found.some(isModified) ? 'modified' : 'same'
}
