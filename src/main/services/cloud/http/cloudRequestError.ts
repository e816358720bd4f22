import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { isDiskFull } from '@main/services/files/fileErrors'

/** How every cloud call fails. Callers act on the code alone; the message is for the log. */
export class CloudRequestError extends Error {
  override readonly name = 'CloudRequestError'

  constructor(
    readonly code: CloudErrorCode,
    message: string = code,
    readonly details?: Record<string, unknown>,
  ) {
    super(message)
  }
}

const NETWORK_CODES: CloudErrorCode[] = ['NETWORK_OFFLINE', 'SERVICE_UNAVAILABLE', 'RATE_LIMITED']

const SESSION_LOST_CODES: CloudErrorCode[] = [
  'NOT_LOGGED_IN',
  'TOKEN_INVALID',
  'TOKEN_EXPIRED',
  'REFRESH_REUSED',
  'DEVICE_UNBOUND',
  'ACCOUNT_DISABLED',
  'TEAM_SUSPENDED',
  'PASSWORD_CHANGE_REQUIRED',
]

/** Nobody answered in time, and the service may still be at the work that was asked for. */
export const TIMED_OUT = Object.freeze({ isTimeout: true })

export function errorCodeOf(error: unknown): CloudErrorCode {
  if (error instanceof CloudRequestError) return error.code
  return isDiskFull(error) ? 'DISK_FULL' : 'INTERNAL_ERROR'
}

export function hasTimedOut(error: unknown): boolean {
  return error instanceof CloudRequestError && error.details === TIMED_OUT
}

export function isNetworkProblem(code: CloudErrorCode): boolean {
  return NETWORK_CODES.includes(code)
}

export function isSessionLost(code: CloudErrorCode): boolean {
  return SESSION_LOST_CODES.includes(code)
}
