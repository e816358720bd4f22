import { logDetail } from '@/core/logDetail'
import type { LogLevel } from '@bridge/records'

export interface LogEntry {
  /** Local time, as written. */
  timestamp: string
  level: LogLevel
  message: string
  detail?: string
}

const DETAIL_MARK = ' | '
/** Room for any stack; the faults of a damaged sheet would run to megabytes. */
const MAX_TEXT_LENGTH = 16_000
const LINE = /^\[(.+?)\] \[(INFO|WARN|ERROR)\] (.*)$/s
const LEVELS = { INFO: 'info', WARN: 'warn', ERROR: 'error' } as const

/** One entry is always one line, so that half a file can still be read back. */
export function formatLine(time: Date, level: LogLevel, message: string, detail?: unknown): string {
  const detailText = logDetail(detail)
  const head = `[${formatTimestamp(time)}] [${level.toUpperCase()}] ${foldLines(shortened(message))}`
  return detailText === undefined
    ? head
    : `${head}${DETAIL_MARK}${foldLines(shortened(detailText))}`
}

export function parseLine(line: string): LogEntry | null {
  const [, timestamp, level, rest] = LINE.exec(line) ?? []
  if (timestamp === undefined || level === undefined || rest === undefined) return null
  const entry = { timestamp, level: LEVELS[level as keyof typeof LEVELS] }
  const mark = rest.indexOf(DETAIL_MARK)
  if (mark < 0) return { ...entry, message: rest }
  return {
    ...entry,
    message: rest.slice(0, mark),
    detail: rest.slice(mark + DETAIL_MARK.length),
  }
}

export function formatTimestamp(time: Date): string {
  const date = [time.getFullYear(), pad(time.getMonth() + 1), pad(time.getDate())].join('-')
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map((part) => pad(part))
  return `${date} ${clock.join(':')}.${pad(time.getMilliseconds(), 3)}`
}

function pad(value: number, digits = 2): string {
  return String(value).padStart(digits, '0')
}

function shortened(text: string): string {
  if (text.length <= MAX_TEXT_LENGTH) return text
  return `${text.slice(0, MAX_TEXT_LENGTH)}…（共 ${text.length} 字）`
}

function foldLines(text: string): string {
  return text.replace(/[\r\n]+/g, ' ')
}
