import type { PrintLog } from '../document/records'
import { loggedLabels, loggedTemplateIds, newPiecesOf } from './loggedLabels'

/**
 * What a record has left of each row and template: its planned labels less what it and its later
 * reprints have sent. The repeated labels of a reprint bring it no nearer to its end. Without
 * templates: of all together.
 */
export function unsentLabels(
  log: PrintLog,
  logs: readonly PrintLog[],
): (rowId: string, templateIds?: readonly string[]) => number {
  const ownIds = loggedTemplateIds(log)
  const left = new Map<string, number>()
  for (const { rowIndex, templateIndex, planned, sent } of loggedLabels(log, ownIds)) {
    left.set(keyOf(log.rowIds[rowIndex], ownIds[templateIndex]), planned - sent)
  }
  const family = new Set([log.id])
  for (const reprint of logs.slice(logs.findIndex(({ id }) => id === log.id) + 1)) {
    if (!family.has(reprint.reprintOf ?? '')) continue
    const templateIds = loggedTemplateIds(reprint)
    for (const labels of loggedLabels(reprint, templateIds)) {
      // Another template may have taken the place of a deleted one.
      const templateId = ownIds.length === 1 ? ownIds[0] : templateIds[labels.templateIndex]
      const key = keyOf(reprint.rowIds[labels.rowIndex], templateId)
      const leftBefore = left.get(key) ?? 0
      // Older records do not tell. A reprint that began anew repeats what it had sent before.
      const added = Math.min(newPiecesOf(reprint, labels) ?? labels.planned, leftBefore)
      // What goes on with repeated labels repeats them, too.
      if (added > 0) family.add(reprint.id)
      const sent = Math.max(0, labels.sent - (labels.planned - added))
      left.set(key, leftBefore - sent)
    }
  }
  return (rowId, templateIds = ownIds) =>
    templateIds.reduce((sum, id) => sum + (left.get(keyOf(rowId, id)) ?? 0), 0)
}

const keyOf = (rowId = '', templateId = '') => `${rowId}\0${templateId}`
