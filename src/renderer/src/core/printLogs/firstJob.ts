import type { PrintLog } from '../document/records'

/** The job from the sheet that a reprint goes back to. Null when its record is gone. */
export function firstJobOf(log: PrintLog, logs: readonly PrintLog[]): PrintLog | null {
  if (log.reprintOf === null) return log
  const place = logs.findIndex(({ id }) => id === log.reprintOf)
  const repeated = logs[place]
  return repeated ? firstJobOf(repeated, logs.slice(0, place)) : null
}
