import type { PrintRecordInput } from '@contract/index'

const MAX_RECORD_REJECTIONS = 20
/** Sending such a record again cannot help. */
const PERMANENT_ERRORS: readonly unknown[] = ['VALIDATION_FAILED', 'NOT_FOUND']
/** The service's trouble, not the record's: it passes, however long it takes. */
const PASSING_ERRORS: readonly unknown[] = ['SERVICE_UNAVAILABLE', 'RATE_LIMITED', 'INTERNAL_ERROR']

export interface UploadResult {
  id: string
  outcome: 'accepted' | 'duplicate' | 'rejected'
  code?: string
}

export interface BatchVerdict {
  uploaded: number
  archived: { record: PrintRecordInput; code: string }[]
  retried: PrintRecordInput[]
  rejections: Record<string, number>
}

/** What the service's answer means for each record. One that it leaves out was not delivered. */
export function judgeBatch(
  batch: readonly PrintRecordInput[],
  results: readonly UploadResult[],
  rejectionsBefore: Readonly<Record<string, number>> = {},
): BatchVerdict {
  const resultsById = new Map(results.map((result) => [result.id, result]))
  const rejections = { ...rejectionsBefore }
  const verdict: BatchVerdict = { uploaded: 0, archived: [], retried: [], rejections }

  for (const record of batch) {
    const result = resultsById.get(record.id)
    const isUnjudged = result?.outcome === 'rejected' && PASSING_ERRORS.includes(result.code)
    if (!result || isUnjudged) {
      verdict.retried.push(record)
      continue
    }
    const count = (rejections[record.id] ?? 0) + 1
    delete rejections[record.id]
    if (result.outcome !== 'rejected') {
      verdict.uploaded++
    } else if (PERMANENT_ERRORS.includes(result.code) || count >= MAX_RECORD_REJECTIONS) {
      verdict.archived.push({ record, code: result.code ?? 'INTERNAL_ERROR' })
    } else {
      rejections[record.id] = count
      verdict.retried.push(record)
    }
  }
  return verdict
}
