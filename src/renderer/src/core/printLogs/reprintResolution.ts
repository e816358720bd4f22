/*
 * Compares a record with the present sheet and templates: where its rows stand now, which are
 * gone, and whether its templates are as they were. `resolve` finds rows by id, as their places
 * may have changed, and leaves the templates to `statusOf`.
 */
import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { loggedTemplateIds } from './loggedLabels'

interface ReprintItem {
  rowId: string
  /** In the sheet as it is now; null when it is gone. */
  rowIndex: number | null
  /** Planned for one template. */
  originalQty: number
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
  rows: readonly { readonly id: string }[],
  templates: readonly DatedTemplate[],
): ReprintResolution {
  const indexById = new Map(rows.map(({ id }, index) => [id, index]))
  // `position` is the row's place in the record and finds its quantity there; `rowIndex` is its
  // place in the sheet.
  const items = log.rowIds.map((rowId, position) => ({
    rowId,
    rowIndex: indexById.get(rowId) ?? null,
    originalQty: quantityAt(log, position),
  }))
  return {
    items,
    missingRowIds: items.filter(({ rowIndex }) => rowIndex === null).map(({ rowId }) => rowId),
    templateStatus: statusOf(log, templates),
  }
}

function statusOf(
  log: PrintLog,
  templates: readonly DatedTemplate[],
): ReprintResolution['templateStatus'] {
  const templateIds = loggedTemplateIds(log)
  const found = templateIds.flatMap((id) => templates.find((template) => template.id === id) ?? [])
  // One lost template is enough, and this comes first: those still there may be modified too.
  if (found.length < templateIds.length) return 'deleted'
  // Only a change after the start counts. A time that cannot be read compares as false, and so as
  // unchanged.
  const isModified = ({ updatedAt }: DatedTemplate) =>
    Date.parse(updatedAt) > Date.parse(log.startedAt)
  return found.some(isModified) ? 'modified' : 'same'
}
