import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { readChangedLabels } from './changedLabels'
import { loggedTemplateIds } from './loggedLabels'
import { createLabelTextOf, loggedLabelTexts, type LabelledSheet } from './labelTexts'

interface ReprintItem {
  rowId: string
  /** In the sheet as it is now. */
  rowIndex: number | null
  found: boolean
  /** Planned for one template. */
  originalQty: number
  /** Its labels would say something else now. Null where an older record does not tell. */
  isChanged: boolean | null
}

interface ReprintResolution {
  items: ReprintItem[]
  missingRowIds: string[]
  templateStatus: 'same' | 'modified' | 'deleted'
}

type DatedTemplate = Pick<Template, 'id' | 'updatedAt' | 'elements'>

/** Holds a record against the sheet and the templates of today. */
export function resolve(
  log: PrintLog,
  sheet: LabelledSheet,
  templates: readonly DatedTemplate[],
): ReprintResolution {
  const indexById = new Map(sheet.rows.map(({ id }, index) => [id, index]))
  const changed = readChangedLabels(log)
  const isTextChanged = textComparison(log, sheet, templates)
  const items = log.rowIds.map((rowId, position): ReprintItem => {
    const originalQty = quantityAt(log, position)
    const rowIndex = indexById.get(rowId) ?? null
    const cells = sheet.rows[rowIndex ?? -1]?.cells
    const isChanged =
      (cells && isTextChanged(position, cells)) ?? (changed.rowIds.has(rowId) || null)
    return { rowId, rowIndex, found: rowIndex !== null, originalQty, isChanged }
  })
  const printedIds = loggedTemplateIds(log)
  return {
    items,
    missingRowIds: items.filter(({ found }) => !found).map(({ rowId }) => rowId),
    templateStatus: statusOf(
      printedIds,
      templates,
      (template) => changed.templateIds.has(template.id) || isModified(template, log.startedAt),
    ),
  }
}

function textComparison(
  log: PrintLog,
  sheet: LabelledSheet,
  templates: readonly DatedTemplate[],
): (position: number, cells: readonly string[]) => boolean | null {
  const textAt = loggedLabelTexts(log)
  const current = loggedTemplateIds(log).flatMap((id, templateIndex) => {
    const template = templates.find((one) => one.id === id)
    return template
      ? { templateIndex, labelTextOf: createLabelTextOf(template.elements, sheet) }
      : []
  })
  return (position, cells) => {
    const known = current.flatMap(({ templateIndex, labelTextOf }) => {
      const text = textAt(templateIndex, position)
      return text === null ? [] : text !== labelTextOf(cells)
    })
    return known.length > 0 ? known.includes(true) : null
  }
}

function isModified(template: Pick<Template, 'updatedAt'>, startedAt: string): boolean {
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
