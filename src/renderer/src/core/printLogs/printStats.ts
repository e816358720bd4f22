import { appConfig } from '@/config/appConfig'
import type { PrintLog } from '../document/records'
import { isDateText } from '../serial/jobSerial'
import { hasLostRows } from './keptPrintLogs'
import { submittedPiecesByRow } from './submittedPieces'

/** Days are date keys, "YYYY-MM-DD"; both ends count. */
export interface DateRange {
  readonly from: string
  readonly to: string
}

export interface PrintStatsQuery extends DateRange {
  /** In which a record's finish time becomes a day. */
  readonly timeZone?: string
  /** The style code of a row that its record has no snapshot of. */
  readonly groupValueByRowId?: (rowId: string) => string | undefined
}

export interface PieceCount {
  readonly key: string
  readonly pieces: number
}

interface PrintStats {
  readonly logs: readonly PrintLog[]
  readonly byDate: readonly PieceCount[]
  /** By style code. */
  readonly byGroup: readonly PieceCount[]
  readonly totalPieces: number
  /** The pieces of records that no longer tell their rows, and so no style code. */
  readonly piecesWithoutRows: number
  /** When the oldest record ended, where the project may have dropped earlier ones of this range. */
  readonly knownSince: string | null
}

const DEFAULT_TIME_ZONE = 'Asia/Shanghai'

/** Counts what reached the printer, not what was planned. */
export function queryPrintStats(logs: readonly PrintLog[], query: PrintStatsQuery): PrintStats {
  assertRange(query)
  const dayOf = (log: PrintLog) => dateKey(log.finishedAt, query.timeZone ?? DEFAULT_TIME_ZONE)
  const counted = logs.flatMap((log) => {
    const day = dayOf(log)
    return day !== null && day >= query.from && day <= query.to ? [{ log, day }] : []
  })
  const oldest = logs.length < appConfig.printLogLimit ? undefined : logs.find(dayOf)
  const byDate = sumByKey(counted.map(({ log, day }) => ({ key: day, pieces: piecesOf(log) })))
  return {
    logs: counted.map(({ log }) => log),
    byDate,
    byGroup: sumByKey(counted.flatMap(({ log }) => piecesByStyle(log, query))),
    totalPieces: byDate.reduce((sum, { pieces }) => sum + pieces, 0),
    piecesWithoutRows: counted.reduce(
      (sum, { log }) => sum + (hasLostRows(log) ? piecesOf(log) : 0),
      0,
    ),
    knownSince: oldest && (dayOf(oldest) ?? '') >= query.from ? oldest.finishedAt : null,
  }
}

export function isValidRange({ from, to }: DateRange): boolean {
  return isDateText(from) && isDateText(to) && from <= to
}

function assertRange(range: DateRange): void {
  if (!isValidRange(range)) throw new RangeError('统计日期范围无效')
}

function dateKey(time: string, timeZone: string): string | null {
  const instant = Date.parse(time)
  if (Number.isNaN(instant)) return null
  const digits = { year: 'numeric', month: '2-digit', day: '2-digit' } as const
  const parts = new Intl.DateTimeFormat('en-CA', { timeZone, ...digits }).formatToParts(instant)
  const key = Object.keys(digits)
    .map((name) => parts.find(({ type }) => type === name)?.value)
    .join('-')
  return isDateText(key) ? key : null
}

function piecesOf({ submittedPieces }: PrintLog): number {
  return Number.isFinite(submittedPieces) ? Math.max(0, Math.floor(submittedPieces)) : 0
}

function piecesByStyle(log: PrintLog, { groupValueByRowId }: PrintStatsQuery): PieceCount[] {
  const styleCodes = new Map(log.rowSnapshots?.map(({ rowId, styleCode }) => [rowId, styleCode]))
  return [...submittedPiecesByRow(log)].flatMap(([rowId, pieces]) => {
    const key = (styleCodes.get(rowId) ?? groupValueByRowId?.(rowId))?.trim()
    return key ? [{ key, pieces }] : []
  })
}

function sumByKey(counts: readonly PieceCount[]): PieceCount[] {
  const sums = new Map<string, number>()
  for (const { key, pieces } of counts) sums.set(key, (sums.get(key) ?? 0) + pieces)
  const { compare } = new Intl.Collator('zh-CN')
  return [...sums]
    .map(([key, pieces]) => ({ key, pieces }))
    .toSorted((a, b) => compare(a.key, b.key))
}
