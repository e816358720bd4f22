/*
 * Keeps the running tally while the printed labels of one job are scanned. Each scan is judged
 * against the batch and the keys matched so far, then stored either as a matched key or as a
 * failure, and the view derives its counts from these two. The state lives in the closure and
 * lasts as long as the session.
 */
import type { ScanCheckFailure } from '../rendering/scanCheckLog'
import type { ScanCheckBatch } from '../rendering/scanExpectations'
import { checkScannedValue, type ScanCheckOutcome } from '../rendering/scanVerdict'

/** Every scan either passes or is a failure, so the two always add up to the checked pieces. */
export interface ScanSessionView {
  readonly logId: string
  readonly expectedPieces: number
  readonly checkedPieces: number
  readonly passedPieces: number
  readonly failures: readonly ScanCheckFailure[]
  readonly lastResult: ScanCheckOutcome | null
  readonly lastValue: string
}

export type ScanSession = ReturnType<typeof createScanSession>

/** Checks the labels of one printed job. */
export function createScanSession(logId: string, batch: ScanCheckBatch) {
  const matchedKeys = new Set<string>()
  const failures: ScanCheckFailure[] = []
  let last: { value: string; result: ScanCheckOutcome } | null = null

  function scan(value: string, scannedAt: string): ScanCheckOutcome {
    const result = checkScannedValue(batch, value, matchedKeys)
    last = { value, result }
    // A second scan of a matched piece must go to the failures, as the set would swallow its key
    // and the scan would go uncounted. Scanning one label twice gives 1 passed, 1 failure and 2
    // checked.
    if (result.kind !== 'matched') failures.push({ value, reason: result.kind, scannedAt })
    else if (result.duplicate) failures.push({ value, reason: 'duplicate', scannedAt })
    else matchedKeys.add(result.piece.key)
    return result
  }

  function sessionView(): ScanSessionView {
    return {
      logId,
      expectedPieces: batch.pieces.length,
      checkedPieces: matchedKeys.size + failures.length,
      passedPieces: matchedKeys.size,
      failures: [...failures],
      lastResult: last?.result ?? null,
      lastValue: last?.value ?? '',
    }
  }

  return { scan, sessionView }
}
