import { clockTime } from '../printLogs/recordTimes'
import { localDateString } from '../serial/jobSerial'

function parseTime(isoTime: string): Date | null {
  const time = new Date(isoTime)
  return Number.isNaN(time.getTime()) ? null : time
}

/** Local YYYY-MM-DD HH:MM; what is no time is shown as it came. */
export function formatDateTime(isoTime: string): string {
  const time = parseTime(isoTime)
  return time ? `${localDateString(time)} ${clockTime(time)}` : isoTime
}

/** Leaves out the year and the day where they are today's. */
export function formatSyncTime(isoTime: string | null, now: Date): string | null {
  const time = isoTime === null ? null : parseTime(isoTime)
  if (!time) return null
  const day = localDateString(time)
  if (day === localDateString(now)) return clockTime(time)
  const shownDay = time.getFullYear() === now.getFullYear() ? day.slice('YYYY-'.length) : day
  return `${shownDay} ${clockTime(time)}`
}
