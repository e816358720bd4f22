/*
 * Decides whether cloud data of unknown type has the shape that its TypeScript type promises. The
 * guards return a boolean and never throw, so the caller chooses what a mismatch means. Larger
 * guards are built from smaller ones: a change holds two identities, and an account identity holds
 * an account key. The key, id and integer tests at the end also serve the argument checks and the
 * diagnostics summary.
 */
import { isRecord, type JsonRecord } from '@/core/document/jsonRecord'
import {
  ACCOUNT_LIMIT,
  type CloudIdentity,
  type CloudIdentityChange,
  type CloudSharedTemplateEvent,
  type CloudState,
  type CloudTaskEvent,
} from '../cloud/cloudState'
import { isFilledText } from './payloads'

/**
 * Lower case only, and exactly 16 digits: the anchors refuse a longer text that merely contains
 * such a key.
 */
const ACCOUNT_KEY_PATTERN = /^[0-9a-f]{16}$/
/** Versions 1 to 5; the contract itself takes only version 4. */
const UUID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

/**
 * Typed as unknown so that includes() accepts an unchecked value; with a narrower element type the
 * call would not compile.
 */
const CONNECTIONS: readonly unknown[] = [
  'logged_out',
  'online',
  'offline',
  'syncing',
  'needs_login',
]
const CHANGE_REASONS: readonly unknown[] = [
  'switched',
  'added',
  'replaced',
  'logout',
  'revoked',
  'restored',
]
const TASK_EVENT_KINDS: readonly unknown[] = ['created', 'revised', 'revoked']
const SHARED_EVENT_KINDS: readonly unknown[] = [
  'received',
  'revised',
  'disabled',
  'enabled',
  'removed',
  'limits_changed',
]

/**
 * Members beyond these are tolerated. The session, the policy and the list of accounts are tested
 * as containers, without a look at what they hold.
 */
export function isCloudState(value: unknown): value is CloudState {
  return (
    isRecord(value) &&
    isRecord(value.printerPolicy) &&
    (value.mode === 'mock' || value.mode === 'live') &&
    CONNECTIONS.includes(value.connection) &&
    (value.session === null || isRecord(value.session)) &&
    (value.rememberedLoginName === null || typeof value.rememberedLoginName === 'string') &&
    typeof value.pendingRecords === 'number' &&
    isCloudIdentity(value.identity) &&
    Array.isArray(value.accounts) &&
    typeof value.localAvailable === 'boolean' &&
    value.accountLimit === ACCOUNT_LIMIT &&
    typeof value.pendingRecordsTotal === 'number'
  )
}

/**
 * Here 'none' is a valid kind, unlike in assertIdentityTarget, because a state or a change may
 * report it.
 */
export function isCloudIdentity(value: unknown): value is CloudIdentity {
  if (!isRecord(value)) return false
  if (value.kind === 'none' || value.kind === 'local') return hasExactKeys(value, ['kind'])
  return (
    value.kind === 'account' &&
    hasExactKeys(value, ['kind', 'accountKey']) &&
    isAccountKey(value.accountKey)
  )
}

export function isCloudIdentityChange(value: unknown): value is CloudIdentityChange {
  return (
    isRecord(value) &&
    hasExactKeys(value, ['from', 'to', 'reason']) &&
    isCloudIdentity(value.from) &&
    isCloudIdentity(value.to) &&
    CHANGE_REASONS.includes(value.reason)
  )
}

/**
 * Further members may be present here, whereas a shared template event must have exactly its three
 * keys.
 */
export function isCloudTaskEvent(value: unknown): value is CloudTaskEvent {
  return (
    isRecord(value) &&
    TASK_EVENT_KINDS.includes(value.kind) &&
    isFilledText(value.taskId) &&
    isPositiveInteger(value.revision)
  )
}

export function isCloudSharedTemplateEvent(value: unknown): value is CloudSharedTemplateEvent {
  return (
    isRecord(value) &&
    hasExactKeys(value, ['kind', 'distributionId', 'revision']) &&
    SHARED_EVENT_KINDS.includes(value.kind) &&
    isUuid(value.distributionId) &&
    isPositiveInteger(value.revision)
  )
}

export function isAccountKey(value: unknown): value is string {
  return typeof value === 'string' && ACCOUNT_KEY_PATTERN.test(value)
}

export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID_PATTERN.test(value)
}

export function isPositiveInteger(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 1
}

/**
 * Equal length plus "no foreign key" is enough because Object.keys has no duplicates: two distinct
 * keys, both among two names, must be those two. The list of names must therefore not repeat one.
 * A key whose value is undefined still counts as present.
 */
export function hasExactKeys(record: JsonRecord, keys: readonly string[]): boolean {
  return Object.keys(record).length === keys.length && hasOnlyKeys(record, keys)
}

export function hasOnlyKeys(record: JsonRecord, keys: readonly string[]): boolean {
  return Object.keys(record).every((key) => keys.includes(key))
}
