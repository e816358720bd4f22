/*
 * Sorts every cloud error code into one of nine coarse categories, so that a reaction can be
 * chosen without knowing each code. The table is typed as a full record over the codes, so a code
 * added to the union without a category here does not compile. It is also frozen, which keeps the
 * one shared object from being changed at run time.
 */
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'

/**
 * Tells what would help, not where the error arose. An expired token needs a new login, but wrong
 * credentials and a weak password count as account matters. A hash mismatch shares a category with
 * rate limits, and a revoked task is treated like one that does not exist.
 */
export type ErrorCategory =
  | 'offline'
  | 'server_busy'
  | 'needs_login'
  | 'account'
  | 'invalid'
  | 'conflict'
  | 'forbidden'
  | 'not_found'
  | 'update_required'

/** Every code that the client knows: those of the wire, then its own. */
export const ERROR_CATEGORIES: Readonly<Record<CloudErrorCode, ErrorCategory>> = Object.freeze({
  VALIDATION_FAILED: 'invalid',
  INVALID_CREDENTIALS: 'account',
  TOKEN_EXPIRED: 'needs_login',
  TOKEN_INVALID: 'needs_login',
  REFRESH_REUSED: 'needs_login',
  DEVICE_UNBOUND: 'account',
  PASSWORD_CHANGE_REQUIRED: 'needs_login',
  ACCOUNT_DISABLED: 'account',
  TEAM_SUSPENDED: 'account',
  FORBIDDEN: 'forbidden',
  SCOPE_FORBIDDEN: 'forbidden',
  PERMISSION_ESCALATION: 'forbidden',
  NOT_FOUND: 'not_found',
  DEVICE_LIMIT: 'account',
  DEVICE_MISMATCH: 'account',
  VERSION_CONFLICT: 'conflict',
  NAME_TAKEN: 'conflict',
  LOGIN_NAME_TAKEN: 'conflict',
  QUOTA_PRINT_POINTS: 'conflict',
  QUOTA_ACCOUNTS: 'conflict',
  STORAGE_QUOTA_EXCEEDED: 'conflict',
  LAST_ADMIN: 'conflict',
  TEAM_CODE_TAKEN: 'conflict',
  PHONE_TAKEN: 'conflict',
  PRINT_POINT_NOT_EMPTY: 'conflict',
  INTERNAL_PRINT_POINT_LOCKED: 'conflict',
  PRESET_BUILTIN_READONLY: 'conflict',
  PRESET_IN_USE: 'conflict',
  TASK_REVOKED: 'not_found',
  DISTRIBUTION_DISABLED: 'not_found',
  PAYLOAD_TOO_LARGE: 'invalid',
  UNSUPPORTED_MEDIA_TYPE: 'invalid',
  WEAK_PASSWORD: 'account',
  SMS_CODE_INVALID: 'invalid',
  SMS_CODE_EXPIRED: 'invalid',
  UNSUPPORTED_SCHEMA_VERSION: 'invalid',
  ASSET_MISSING: 'invalid',
  HASH_MISMATCH: 'server_busy',
  QTY_EDIT_REQUIRED: 'conflict',
  ACCOUNT_LOCKED: 'account',
  SMS_CODE_LOCKED: 'invalid',
  CLIENT_TOO_OLD: 'update_required',
  RATE_LIMITED: 'server_busy',
  SMS_TOO_FREQUENT: 'server_busy',
  SMS_DAILY_LIMIT: 'server_busy',
  INTERNAL_ERROR: 'server_busy',
  SERVICE_UNAVAILABLE: 'server_busy',
  SMS_SEND_FAILED: 'server_busy',
  SIGNUP_UNAVAILABLE: 'server_busy',
  NETWORK_OFFLINE: 'offline',
  NOT_LOGGED_IN: 'needs_login',
  ACCOUNT_SAME_TEAM: 'conflict',
  ACCOUNT_LIMIT: 'conflict',
  CACHE_MISSING: 'not_found',
  ACCOUNT_NOT_FOUND: 'not_found',
  LOCAL_IDENTITY_UNAVAILABLE: 'invalid',
})
