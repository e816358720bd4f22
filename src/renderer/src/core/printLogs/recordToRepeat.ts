import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { loggedTemplateIds, type OlderLabels } from './labelBalance'

export interface RepeatedRecord {
  readonly log: PrintLog
  /** Labels on garments that are to be replaced. */
  readonly due: readonly OlderLabels[]
}

/** The job from the sheet that lists most of these labels, and which. Of several the newest. */
export function recordToRepeat(
  logs: readonly PrintLog[],
  labels: readonly OlderLabels[],
): RepeatedRecord | null {
  let found: RepeatedRecord | null = null
  for (const log of logs.toReversed()) {
    if (log.reprintOf !== null) continue
    const rowIds = new Set(log.rowIds.filter((_, index) => quantityAt(log, index) > 0))
    const templateIds = new Set(loggedTemplateIds(log))
    const due = labels.filter((one) => rowIds.has(one.rowId) && templateIds.has(one.templateId))
    if (due.length > (found?.due.length ?? 0)) found = { log, due }
  }
  return found
}
