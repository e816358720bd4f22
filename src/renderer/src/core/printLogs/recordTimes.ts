import type { PrintLog } from '../document/records'
import { localDateString } from '../serial/jobSerial'

/** Local time for a file name, as in 20260305-0905. */
export function batchStamp(finishedAt: string): string {
  const time = Number.isNaN(Date.parse(finishedAt)) ? new Date() : new Date(finishedAt)
  return `${localDateString(time).replaceAll('-', '')}-${clockTime(time).replace(':', '')}`
}

/** Month, day and time of day, as in 03-05 09:05; what is no time is shown as it is. */
export function formatStartedAt(startedAt: string): string {
  const time = new Date(startedAt)
  if (Number.isNaN(time.getTime())) return startedAt
  return `${localDateString(time).slice(-5)} ${clockTime(time)}`
}

/** For sorting: a time that cannot be read counts as the oldest, and leaves the others in order. */
export function startTimeOf({ startedAt }: Pick<PrintLog, 'startedAt'>): number {
  return Date.parse(startedAt) || 0
}

export function clockTime(time: Date): string {
  return [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':')
}
