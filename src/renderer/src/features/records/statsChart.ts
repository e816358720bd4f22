import { isValidRange, type DateRange, type PieceCount } from '@/core/printLogs/printStats'
import { localDateString } from '@/core/serial/jobSerial'

interface ChartBar extends PieceCount {
  /** Its height as a part of the tallest bar's. */
  readonly ratio: number
}

const MAX_CHART_DAYS = 92

/** Ends today. */
export function recentRange(days: number, today = new Date()): DateRange {
  return { from: localDateString(addDays(today, 1 - days)), to: localDateString(today) }
}

/** A range too long for a bar a day is cut to its days with records. */
export function chartBars(
  byDate: readonly PieceCount[],
  range: DateRange,
): { bars: ChartBar[]; isCut: boolean } {
  // While a year is being typed, the range spans two thousand of them.
  const days = daysBetween(range, MAX_CHART_DAYS + 1)
  const isCut = days.length > MAX_CHART_DAYS
  const piecesByDay = new Map(byDate.map(({ key, pieces }) => [key, pieces]))
  const counts = isCut ? byDate : days.map((key) => ({ key, pieces: piecesByDay.get(key) ?? 0 }))
  const tallest = Math.max(0, ...counts.map(({ pieces }) => pieces))
  const bars = counts.map((count) => ({ ...count, ratio: tallest ? count.pieces / tallest : 0 }))
  return { bars, isCut }
}

/** The first `limit` of them. */
function daysBetween(range: DateRange, limit: number): string[] {
  if (!isValidRange(range)) return []
  const first = new Date(`${range.from}T12:00`)
  const last = new Date(`${range.to}T12:00`)
  return Array.from({ length: limit }, (_, index) => addDays(first, index))
    .filter((day) => day <= last)
    .map(localDateString)
}

function addDays(day: Date, days: number): Date {
  const moved = new Date(day)
  moved.setDate(day.getDate() + days)
  return moved
}
