import type { PrintJobReport } from '@bridge/records'
import { isRecord, parseJson } from '@/core/document/jsonRecord'

/** As earlier versions wrote a report: each of its long lists on a line of its own. */
export function readFormerReport(text: string): unknown {
  const [rest, rowIds, cells, pieces, ...lists] = text.split('\n').map(parseJson)
  const [rowSnapshots, submissionOrder] = lists
  if (!isRecord(rest) || !Array.isArray(rowIds) || !Array.isArray(cells) || !Array.isArray(pieces))
    return null
  return {
    ...rest,
    rows: rowIds.map((rowId: unknown, index) => ({
      rowId,
      qtyCellAtStart: cells[index],
      plannedPieces: pieces[index],
    })),
    ...(rowSnapshots !== null && { rowSnapshots }),
    ...(submissionOrder !== null && { submissionOrder }),
  }
}

/** Journals of more than a hundred jobs kept only the records of the oldest ones, without rows. */
export function readFormerSum(text: string): PrintJobReport[] {
  const sum = parseJson(text)
  if (!isSum(sum)) return []
  return sum.records.map((record) => ({
    ...record,
    jobId: record.id,
    purpose: record.reprintOf === null ? 'print' : 'reprint',
    multiplier: 1,
    rows: [],
  }))
}

/** Only we have written it, and in one step. */
function isSum(value: unknown): value is { records: (PrintJobReport & { id: string })[] } {
  return isRecord(value) && Array.isArray(value.records)
}
