import type { ClaimedJobs, PrintJobOutcome } from '../records'
import { parseJson } from '@/core/document/jsonRecord'
import { jobSumOf, readJobSum, type JobSum } from '@/core/printJobs/jobSum'
import { reportOfLines } from '@/core/printJobs/reportLines'
import { isPrintJobReport } from './printJobReport'

/** A job that the journal holds. */
export interface HeldJob {
  readonly jobId: string
  readonly lines: readonly string[]
  /** Null for several older jobs: the lines are their sum. */
  readonly outcome: PrintJobOutcome | null
}

export interface BookableJob {
  readonly jobId: string
  /** Null when the journal's file of it is damaged. */
  readonly sum: JobSum | null
}

/** What a page books of its project's jobs. Each line is sent, read and kept in memory once. */
export function packJobs(jobs: readonly HeldJob[]): ClaimedJobs {
  const places = new Map<string, number>()
  const placeOf = (line: string) => {
    const place = places.get(line) ?? places.size
    places.set(line, place)
    return place
  }
  return {
    jobs: jobs.map(({ lines, ...job }) => ({ ...job, lines: lines.map(placeOf) })),
    text: [...places.keys()].join('\n'),
  }
}

export function readClaimedJobs({ jobs, text }: ClaimedJobs): BookableJob[] {
  const known = text.split('\n').map(parseJson)
  return jobs.map(({ jobId, lines, outcome }) => {
    const job = lines.map((place) => known[place])
    return { jobId, sum: outcome ? sumOf(job, outcome) : readJobSum(job[0]) }
  })
}

function sumOf(lines: readonly unknown[], outcome: PrintJobOutcome): JobSum | null {
  const opening = reportOfLines(lines)
  return isPrintJobReport(opening) ? jobSumOf({ ...opening, ...outcome }) : null
}
