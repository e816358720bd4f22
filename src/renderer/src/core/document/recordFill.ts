import { isRecord, type JsonRecord } from './jsonRecord'
import { ProjectValidationError } from './validateProject'

/**
 * Adds the missing fields behind those that are there: the order is part of the file. Nested
 * records are not merged, and a value that is no record is left for the check to judge.
 */
export function mergeDefaults(value: JsonRecord | undefined, defaults: object): JsonRecord
export function mergeDefaults(value: unknown, defaults: object): unknown
export function mergeDefaults(value: unknown, defaults: object): unknown {
  if (value !== undefined && !isRecord(value)) return value
  const filled: JsonRecord = { ...value }
  for (const [key, fallback] of Object.entries(defaults)) {
    if (filled[key] === undefined) filled[key] = fallback
  }
  return filled
}

/** Before records are filled: of empty ones a small file can name more than memory holds. */
export function assertCount(path: string, count: number, most: number): void {
  if (count > most) throw new ProjectValidationError([`${path} 有 ${count} 项，最多 ${most} 项`])
}

/** Changes the record: pass a copy. */
export function roundMeasurements(record: JsonRecord, keys: readonly string[]): void {
  for (const key of keys) {
    const value = record[key]
    if (typeof value === 'number' && Number.isFinite(value)) record[key] = roundStored(value)
  }
}

/**
 * Files were always rounded this way: halves go up, and the tolerance does not grow with the
 * value. Another rounding would change the bytes of files that are only opened and saved.
 */
export function roundStored(value: number): number {
  return Math.round((value + Number.EPSILON) * 100) / 100
}
