/*
 * Guards that tell whether a value of unknown type has the expected shape, answering true or false
 * without throwing. They test the members named here and let further ones pass.
 */
import type { UpdateStatus } from '@/core/updateStatus'
import type { DataSourceStatus } from '../dataSourceRecords'
import type { AssociatedOpenRequest, SettleRequest } from '../records'
import { isRecord } from '@/core/document/jsonRecord'

const UPDATE_PHASES: readonly unknown[] = [
  'idle',
  'checking',
  'available',
  'downloading',
  'ready',
  'failed',
]

export function isAssociatedOpenRequest(value: unknown): value is AssociatedOpenRequest {
  if (!isRecord(value) || typeof value.startEmpty !== 'boolean') return false
  // Null means that there is no path; a missing or empty path is refused.
  return value.path === null || isFilledText(value.path)
}

export function isSettleRequest(value: unknown): value is SettleRequest {
  return isRecord(value) && typeof value.id === 'number' && typeof value.endsJobs === 'boolean'
}

/**
 * Only the phase is tested, so a true result says nothing about the members that go with that
 * phase.
 */
export function isUpdateStatus(value: unknown): value is UpdateStatus {
  return isRecord(value) && UPDATE_PHASES.includes(value.phase)
}

export function isDataSourceStatus(value: unknown): value is DataSourceStatus {
  return (
    isRecord(value) &&
    typeof value.enabled === 'boolean' &&
    (value.login === 'logged_out' || value.login === 'logged_in') &&
    (value.sync === 'idle' || value.sync === 'syncing') &&
    typeof value.rowCount === 'number' &&
    typeof value.offline === 'boolean'
  )
}

export function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}

/**
 * Both ends count, so 0 and 100 pass. NaN fails because each comparison with it is false.
 */
export function isPercent(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= 100
}

export function isBoolean(value: unknown): value is boolean {
  return typeof value === 'boolean'
}
