import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import type { LabelBalance } from './labelBalance'
import { loggedTemplateIds } from './loggedLabels'
import type { OlderLabels } from './olderLabels'

export interface RepeatedRecord {
  readonly log: PrintLog
  /** Labels on garments that are to be replaced. */
  readonly due: readonly OlderLabels[]
}

/**
 * The job from the sheet that lists most of these labels, and which. Of several the newest. One of
 * which no label is older would replace its own. Where the job's template or record is gone, a
 * reprint of it lists them.
 */
export function recordToRepeat(
  logs: readonly PrintLog[],
  labels: readonly OlderLabels[],
  balance: Pick<LabelBalance, 'isCurrent'>,
): RepeatedRecord | null {
  const jobs = logs.filter(({ reprintOf }) => reprintOf === null)
  const reprints = logs.filter(({ reprintOf }) => reprintOf !== null)
  return listingMost(jobs, labels, balance) ?? listingMost(reprints, labels, balance)
}

function listingMost(
  logs: readonly PrintLog[],
  labels: readonly OlderLabels[],
  { isCurrent }: Pick<LabelBalance, 'isCurrent'>,
): RepeatedRecord | null {
  let found: RepeatedRecord | null = null
  for (const log of logs.toReversed()) {
    const rowIds = new Set(log.rowIds.filter((_, index) => quantityAt(log, index) > 0))
    const templateIds = new Set(loggedTemplateIds(log))
    const due = labels.filter(
      ({ rowId, templateId, text }) =>
        rowIds.has(rowId) &&
        templateIds.has(templateId) &&
        !isCurrent(log, rowId, templateId, text),
    )
    if (due.length > (found?.due.length ?? 0)) found = { log, due }
  }
  return found
}
