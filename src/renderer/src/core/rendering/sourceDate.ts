/*
 * Shifts a calendar day by a number of days and writes the result into a format text. A date text
 * or a Date is first reduced to year, month and day; from there on the arithmetic runs in UTC
 * only. A bad day throws a RangeError, while an offset that leaves the calendar throws a
 * SettingError.
 */
import { SettingError } from './settingError'

interface CalendarDay {
  readonly year: number
  /** From 1. */
  readonly month: number
  readonly day: number
}

/** Pure calendar arithmetic: a night with a clock change is as long as any other. */
export function formatSourceDate(today: string | Date, offsetDays: number, format: string): string {
  const { year, month, day } = calendarDate(today)
  // The day may run past its month: 28 February 2024 plus 2 is day 30, which rolls over to 1
  // March.
  const date = utcDate(year, month, day + offsetDays)
  if (Number.isNaN(date.getTime()) || date.getUTCFullYear() < 0) {
    throw new SettingError(`日期偏移 ${offsetDays} 天超出了日历的范围`)
  }
  const fullYear = String(date.getUTCFullYear()).padStart(4, '0')
  const texts: Readonly<Record<string, string>> = {
    YYYY: fullYear,
    YY: fullYear.slice(-2),
    MM: twoDigits(date.getUTCMonth() + 1),
    DD: twoDigits(date.getUTCDate()),
  }
  // YYYY stands before YY in the pattern; the other way round, 2024 would come out as 2424.
  return format.replace(/YYYY|YY|MM|DD/g, (token) => texts[token] ?? token)
}

/** The day that a date text names or, of a moment, the local day. */
function calendarDate(today: string | Date): CalendarDay {
  return typeof today === 'string' ? parseDay(today) : localDay(today)
}

function parseDay(text: string): CalendarDay {
  const [, year, month, day] = /^([0-9]{4})-([0-9]{2})-([0-9]{2})$/.exec(text)?.map(Number) ?? []
  if (year === undefined || month === undefined || day === undefined) {
    throw new RangeError('today 必须是 YYYY-MM-DD 或有效 Date')
  }
  const date = utcDate(year, month, day)
  // A day that does not exist rolls over: 2023-02-30 becomes 2 March, so the parts no longer
  // agree.
  if (date.getUTCMonth() + 1 !== month || date.getUTCDate() !== day) throw invalidDay()
  return { year, month, day }
}

function localDay(time: Date): CalendarDay {
  if (Number.isNaN(time.getTime())) throw invalidDay()
  return { year: time.getFullYear(), month: time.getMonth() + 1, day: time.getDate() }
}

/** `Date.UTC` would take the years 0 to 99 for 1900 to 1999. */
function utcDate(year: number, month: number, day: number): Date {
  const date = new Date(0)
  date.setUTCFullYear(year, month - 1, day)
  return date
}

function invalidDay(): RangeError {
  return new RangeError('today 不是有效日期')
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
