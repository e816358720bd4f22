/*
 * Turns one usage record into the texts and values of a display row, with the time formatted by
 * the caller's function and the other wording taken from the scene.
 */
import type { DistributionUsageRecord } from '@contract/index'
import { scene } from '@/config/scene'

export interface UsageDisplayRow {
  id: string
  time: string
  printPoint: string
  printer: string
  revision: number
  pieces: number
  result: string
  reprint: boolean
  marks: string[]
}

/**
 * The marks of a row appear in this order, whatever the order of the record's fields.
 */
const MARKS = ['afterDisable', 'afterRemoval', 'permissionStale'] as const

export function usageRow(
  record: DistributionUsageRecord,
  formatTime: (isoTime: string) => string,
): UsageDisplayRow {
  const texts = scene.cloud.distributions.usage
  return {
    id: record.id,
    time: formatTime(record.finishedAt),
    printPoint: record.printPointName ?? texts.noPoint,
    printer: record.userDisplayName,
    revision: record.revision,
    pieces: record.submittedPieces,
    result: texts.result[record.status],
    reprint: record.isReprint,
    marks: MARKS.filter((mark) => record[mark]).map((mark) => texts.marks[mark]),
  }
}
