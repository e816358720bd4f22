import { isRecord } from '../document/jsonRecord'
import { formatSourceDate } from '../rendering/sourceDate'
import { indexOr, isIndex, readRowOrigins, type RowOrigin } from './rowOrigin'

/** The numbering of one job, fixed when it starts and kept in its log. */
export interface JobSerial {
  version: 1
  /** Local day, "YYYY-MM-DD". */
  today: string
  /** Shown by every batch source of the job in place of its own text. */
  batchText?: string
  pieceOffset: number
  rowOffset: number
  /** Present, even when empty, only in a replay: its rows keep the numbers of an earlier job. */
  rows?: RowOrigin[]
}

/** What a job starts from, out of documents and windows: a field of a wrong form is ignored. */
export interface SerialInput {
  today?: unknown
  batchText?: unknown
  pieceOffset?: unknown
  rowOffset?: unknown
  rows?: unknown
}

export function fixJobSerial(input: SerialInput | undefined, now: Date): JobSerial {
  const { today, batchText, pieceOffset, rowOffset, rows } = input ?? {}
  const origins = readRowOrigins(rows)
  return {
    version: 1,
    today: isDateText(today) ? today : localDateString(now),
    ...(typeof batchText === 'string' && { batchText }),
    pieceOffset: indexOr(pieceOffset, 0),
    rowOffset: indexOr(rowOffset, 0),
    ...(origins && { rows: origins }),
  }
}

export function readJobSerial(value: unknown): JobSerial | null {
  if (!isRecord(value) || value.version !== 1 || !isDateText(value.today)) return null
  const { today, batchText, pieceOffset, rowOffset } = value
  if (!isIndex(pieceOffset) || !isIndex(rowOffset)) return null
  if (batchText !== undefined && typeof batchText !== 'string') return null
  const rows = readRowOrigins(value.rows)
  if (value.rows !== undefined && !rows) return null
  return {
    version: 1,
    today,
    ...(batchText !== undefined && { batchText }),
    pieceOffset,
    rowOffset,
    ...(rows && { rows }),
  }
}

const DATE_PATTERN = /^[0-9]{4}-[0-9]{2}-[0-9]{2}$/

/** The form only: whether the calendar has the day shows when a label prints it. */
export function isDateText(value: unknown): value is string {
  return typeof value === 'string' && DATE_PATTERN.test(value)
}

export function localDateString(time: Date): string {
  return formatSourceDate(time, 0, 'YYYY-MM-DD')
}
