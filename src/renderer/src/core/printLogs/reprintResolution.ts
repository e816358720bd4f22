import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { readChangedLabels } from './changedLabels'
import { multiTemplateUnsubmittedRowIds, templateCountOf } from './submittedPieces'

export interface ReprintItem {
  rowId: string
  /** In the sheet as it is now. */
  rowIndex: number | null
  found: boolean
  /** Planned for one template. */
  originalQty: number
  /** The row received all its pieces, or was to get none. */
  submitted: boolean
  /** Its labels have other content now. */
  isChanged: boolean
}

export interface ReprintResolution {
  items: ReprintItem[]
  missingRowIds: string[]
  templateStatus: 'same' | 'modified' | 'deleted'
  unsubmittedRowIds: string[]
}

type DatedTemplate = Pick<Template, 'id' | 'updatedAt'>

/** Holds a record against the rows and templates of today. */
export function resolve(
  log: PrintLog,
  rows: readonly { readonly id: string }[],
  templates: readonly DatedTemplate[],
): ReprintResolution {
  const indexById = new Map(rows.map(({ id }, index) => [id, index]))
  const isMultiTemplate = templateCountOf(log) > 1 && log.submissionOrder !== undefined
  const incomplete = isMultiTemplate ? new Set(multiTemplateUnsubmittedRowIds(log)) : null
  const changed = readChangedLabels(log)
  let piecesSoFar = 0
  const items = log.rowIds.map((rowId, position): ReprintItem => {
    const originalQty = quantityAt(log, position)
    const rowIndex = indexById.get(rowId) ?? null
    piecesSoFar += originalQty
    const isComplete = incomplete ? !incomplete.has(rowId) : log.submittedPieces >= piecesSoFar
    const submitted = originalQty === 0 || isComplete
    const isChanged = changed.rowIds.has(rowId)
    return { rowId, rowIndex, found: rowIndex !== null, originalQty, submitted, isChanged }
  })
  const printedIds = (isMultiTemplate && log.templates?.map(({ id }) => id)) || [log.templateId]
  return {
    items,
    missingRowIds: items.filter(({ found }) => !found).map(({ rowId }) => rowId),
    templateStatus: statusOf(
      printedIds,
      templates,
      (template) => changed.templateIds.has(template.id) || isModified(template, log.startedAt),
    ),
    unsubmittedRowIds: items.filter(({ submitted }) => !submitted).map(({ rowId }) => rowId),
  }
}

export function isModified(template: Pick<Template, 'updatedAt'>, startedAt: string): boolean {
  return Date.parse(template.updatedAt) > Date.parse(startedAt)
}

function statusOf(
  ids: readonly string[],
  templates: readonly DatedTemplate[],
  isChanged: (template: DatedTemplate) => boolean,
): ReprintResolution['templateStatus'] {
  const found = ids.flatMap((id) => templates.find((template) => template.id === id) ?? [])
  if (found.length < ids.length) return 'deleted'
  return found.some(isChanged) ? 'modified' : 'same'
}
