import type { ErrorCode } from '@contract/index'

/** The codes of the wire, and those that only the desktop raises. */
export type CloudErrorCode =
  | ErrorCode
  | 'NETWORK_OFFLINE'
  | 'NOT_LOGGED_IN'
  | 'ACCOUNT_SAME_TEAM'
  | 'ACCOUNT_LIMIT'
  | 'CACHE_MISSING'
  | 'ACCOUNT_NOT_FOUND'
  | 'LOCAL_IDENTITY_UNAVAILABLE'
  | 'MAYBE_PUBLISHED'
  | 'ALREADY_PUBLISHED'
  | 'PUBLISHED_TWICE'
  | 'CONTENT_TOO_LARGE'
  | 'DISK_FULL'

/** Three more are only ever answered to a page; no request fails with them. */
export type CloudResultCode =
  CloudErrorCode | 'SHARED_TEMPLATE_REMOVED' | 'PACKAGE_INVALID' | 'DESKTOP_SHARED_WRITE_FAILED'

export interface CloudFailure {
  ok: false
  code: CloudResultCode
  /** Only the two sign-up calls add these. */
  retryAfterSeconds?: number
  attemptsLeft?: number
}

/** The answer of every cloud operation that can fail. */
export type CloudResult<T = void> = { ok: true; value: T } | CloudFailure

export function ok(): CloudResult
export function ok<T>(value: T): CloudResult<T>
export function ok(value?: unknown): { ok: true; value?: unknown } | CloudFailure {
  return value === undefined ? { ok: true } : { ok: true, value }
}

export function fail(code: CloudResultCode): CloudFailure {
  return { ok: false, code }
}
