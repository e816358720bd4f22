import {
  joinUsedQuantities,
  usedQuantitiesOf,
  type UsedQuantities,
} from '../autoClear/usedQuantities'
import { isRecord } from '../document/jsonRecord'
import type { PrintLog } from '../document/records'
import type { PiecePosition } from '../serial/rowOrigin'
import { numbersAfter, type PrintJobReport } from './jobReport'
import { printLogOf } from '../printLogs/printLog'

/** All that jobs leave to the project that they were printed from. */
export interface JobSum {
  /** Oldest first. */
  readonly records: readonly PrintLog[]
  /** Labels that are out. */
  readonly pieces: number
  /** Those that may be, where no record tells of them. */
  readonly doubtfulPieces: number
  /** Where the next job's start: when the sheet holds what is left, and when the record does. */
  readonly numbers: Record<'inSheet' | 'inRecord', PiecePosition> | null
  readonly quantities: UsedQuantities
}

export const NO_JOBS: JobSum = {
  records: [],
  pieces: 0,
  doubtfulPieces: 0,
  numbers: null,
  quantities: new Map(),
}

export function jobSumOf(report: PrintJobReport): JobSum {
  const { keepsLog = true, submittedPieces, doubtfulPieces = 0 } = report
  const inSheet = numbersAfter(report, { isRestInSheet: true })
  const inRecord = numbersAfter(report, { isRestInSheet: false })
  return {
    records: keepsLog ? [printLogOf(report)] : [],
    pieces: submittedPieces,
    doubtfulPieces: keepsLog ? 0 : doubtfulPieces,
    numbers: inSheet && inRecord && { inSheet, inRecord },
    quantities: usedQuantitiesOf(report),
  }
}

export function joinJobs(earlier: JobSum, later: JobSum): JobSum {
  return {
    records: [...earlier.records, ...later.records],
    pieces: earlier.pieces + later.pieces,
    doubtfulPieces: later.doubtfulPieces || earlier.doubtfulPieces,
    numbers: later.numbers ?? earlier.numbers,
    quantities: joinUsedQuantities(earlier.quantities, later.quantities),
  }
}

/** A job finds quantities that lack what reprints before it have sent: only others are joined. */
export function joinBetweenReprints(jobs: readonly JobSum[]): JobSum[] {
  const joined: JobSum[] = []
  for (const job of jobs) {
    const last = joined.at(-1)
    const isBehindReprint = last?.records.some(({ reprintOf }) => reprintOf !== null)
    if (last && !isBehindReprint) joined[joined.length - 1] = joinJobs(last, job)
    else joined.push(job)
  }
  return joined
}

/** For a file. */
export function jobSumText(sum: JobSum): string {
  return JSON.stringify({ ...sum, quantities: [...sum.quantities] })
}

/** Null for a damaged one. */
export function readJobSum(stored: unknown): JobSum | null {
  if (!isStoredSum(stored)) return null
  return { ...stored, quantities: new Map(stored.quantities) }
}

/** Only we write it, and in one step. */
function isStoredSum(
  value: unknown,
): value is JobSum & { quantities: Iterable<[string, [string, string][]]> } {
  return isRecord(value) && Array.isArray(value.records) && Array.isArray(value.quantities)
}
