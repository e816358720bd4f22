import type { PrintConfig, Project } from '../document/records'
import { isInPrintRange, isSameRange, rowNumberOf } from '../quantity/printRange'
import { joinUsedNumbers } from '../serial/printedNumbers'
import { readSerialContinuation, readUsedNumbers, withContinuation } from '../serial/serialConfig'

/** The factory's choice of rows, unless it was the office's. A row range stays with its rows. */
export function mergedRange(sent: Project, next: Project, copy: Project): Partial<PrintConfig> {
  const { rangeMode } = copy.printConfig
  if (isSameRange(copy.printConfig, sent.printConfig)) return {}
  if (rangeMode !== 'rows') return { rangeMode }
  const chosen = copy.sheet.rows.filter((row, index) =>
    isInPrintRange(copy.printConfig, index, row),
  )
  const ids = new Set(chosen.map(({ id }) => id))
  const first = next.sheet.rows.findIndex(({ id }) => ids.has(id))
  if (first === -1) return {}
  const last = next.sheet.rows.findLastIndex(({ id }) => ids.has(id))
  return { rangeMode, rangeStart: rowNumberOf(first), rangeEnd: rowNumberOf(last) }
}

/** Where serial numbers go on from job to job, they do so behind the last one used. */
export function mergedNumbers(sent: Project, next: Project, copy: Project): Partial<PrintConfig> {
  const isOfficesChange = continues(next) !== continues(sent)
  const enabled = continues(isOfficesChange ? next : copy)
  const used = joinUsedNumbers(readUsedNumbers(next.printConfig), readUsedNumbers(copy.printConfig))
  if (!enabled && !continues(next) && used.printed.length === 0) return {}
  const { serialContinuation } = withContinuation(next.printConfig, enabled, used)
  return { serialContinuation }
}

function continues({ printConfig }: Project): boolean {
  return readSerialContinuation(printConfig).enabled
}
