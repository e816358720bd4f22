import { isRecord } from '../document/jsonRecord'

/** Where a print log keeps the summary of its scan check. */
export const PRINT_LOG_SCAN_CHECK_KEY = 'scanCheck'

export interface ScanCheckLogResult {
  checkedPieces: number
  /** Scans that matched a piece for the first time. */
  passedPieces: number
  lastCheckedAt: string
  /** Every scan that did not pass, oldest first. */
  failures: ScanCheckFailure[]
}

export interface ScanCheckFailure {
  /** The scanned text. */
  value: string
  reason: (typeof FAILURE_REASONS)[number]
  scannedAt: string
}

const FAILURE_REASONS = ['not-in-batch', 'invalid-format', 'duplicate'] as const

export function isScanCheckLogResult(value: unknown): value is ScanCheckLogResult {
  return (
    isRecord(value) &&
    isCount(value.checkedPieces) &&
    isCount(value.passedPieces) &&
    isTime(value.lastCheckedAt) &&
    Array.isArray(value.failures) &&
    value.failures.every(isFailure)
  )
}

function isFailure(value: unknown): boolean {
  return (
    isRecord(value) &&
    typeof value.value === 'string' &&
    FAILURE_REASONS.some((reason) => reason === value.reason) &&
    isTime(value.scannedAt)
  )
}

function isCount(value: unknown): boolean {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
}

function isTime(value: unknown): boolean {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value))
}
