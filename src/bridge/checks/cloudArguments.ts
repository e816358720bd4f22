/*
 * Checks the arguments of cloud calls and throws a TypeError on the first thing that does not fit.
 * The small asserts for numbers, texts and keys are the building blocks of the request checks
 * below them. Those requests are taken apart in a fixed order: first that the value is a record,
 * then its keys or kind, then the single fields, so a later step can rely on the earlier ones. The
 * tests for keys, ids and integers come from cloudPayloads, which answers true or false, while the
 * wording of the errors is chosen here.
 */
import { isRecord, type JsonRecord } from '@/core/document/jsonRecord'
import type { PublishRequest } from '../cloud/publishRecords'
import { assertBoolean, assertString } from './arguments'
import { hasExactKeys, hasOnlyKeys, isAccountKey, isPositiveInteger, isUuid } from './cloudPayloads'

/**
 * Names that may occur, not names that must: assertLoginRequest lets the last two be missing.
 */
export const LOGIN_FIELDS = ['loginName', 'password', 'remember', 'activate', 'replaceAccountKey']
const SIGNUP_FIELDS = [
  'phone',
  'code',
  'companyName',
  'teamCode',
  'adminName',
  'adminDisplayName',
  'password',
]
const MAX_SIGNUP_FIELD_LENGTH = 200

export function assertPositiveInteger(value: unknown, field: string): asserts value is number {
  if (!isPositiveInteger(value)) throw new TypeError(`参数 ${field} 必须是大于 0 的整数`)
}

export function assertNonNegativeInteger(value: unknown, field: string): asserts value is number {
  // Zero is let through first because isPositiveInteger starts at 1; -1, 0.5 and the text '0'
  // still fail.
  if (value !== 0 && !isPositiveInteger(value)) {
    throw new TypeError(`参数 ${field} 必须是大于或等于 0 的整数`)
  }
}

export function assertOptionalString(
  value: unknown,
  field: string,
): asserts value is string | undefined {
  // Undefined alone stands for "left out": null and the empty text go on to assertString and are
  // refused.
  if (value !== undefined) assertString(value, field)
}

export function assertOptionalRevision(value: unknown): asserts value is number | undefined {
  if (value !== undefined) assertPositiveInteger(value, 'revision')
}

export function assertShortString(value: unknown, field: string, maxLength: number): void {
  assertString(value, field)
  // The length is in UTF-16 units, so an emoji outside the basic plane counts as two. A text of
  // exactly maxLength passes.
  if (value.length > maxLength) throw new TypeError(`参数 ${field} 最多 ${maxLength} 个字符`)
}

export function assertUuid(value: unknown, field: string): void {
  if (!isUuid(value)) throw new TypeError(`参数 ${field} 必须是 UUID`)
}

export function assertStatus(
  value: unknown,
  message: string,
): asserts value is 'active' | 'disabled' {
  if (value !== 'active' && value !== 'disabled') throw new TypeError(message)
}

export function assertRecord(value: unknown, message: string): asserts value is JsonRecord {
  if (!isRecord(value)) throw new TypeError(message)
}

export function assertLoginRequest(request: unknown): void {
  assertRecord(request, '登录参数必须是对象')
  // This refuses extra names but not missing ones; a missing loginName, password or remember fails
  // in its own check below.
  assertAllowedKeys(request, LOGIN_FIELDS, 'request')
  assertString(request.loginName, 'loginName')
  assertString(request.password, 'password')
  assertBoolean(request.remember, 'remember')
  if (request.activate !== undefined) assertBoolean(request.activate, 'activate')
  if (request.replaceAccountKey !== undefined) {
    assertAccountKey(request.replaceAccountKey, 'replaceAccountKey')
  }
}

/** No page can choose the identity "none". */
export function assertIdentityTarget(target: unknown): void {
  assertRecord(target, '身份参数必须是对象')
  if (target.kind !== 'local' && target.kind !== 'account') throw new TypeError('身份 kind 无效')
  // The allowed keys depend on the kind, so the kind has to be settled first. A local target that
  // carries an accountKey is refused, not trimmed.
  const keys = target.kind === 'local' ? ['kind'] : ['kind', 'accountKey']
  if (!hasExactKeys(target, keys)) throw new TypeError('身份参数包含未知字段')
  if (target.kind === 'account') assertAccountKey(target.accountKey, 'accountKey')
}

export function assertSignupRequest(request: unknown): void {
  assertRecord(request, '注册参数必须是对象')
  // With the exact keys established, the loop can read each field by name; none may be empty, and
  // 200 characters is the longest that passes.
  if (!hasExactKeys(request, SIGNUP_FIELDS)) throw new TypeError('注册参数包含未知字段或缺少字段')
  for (const field of SIGNUP_FIELDS) {
    const value = request[field]
    assertString(value, field)
    if (value.length > MAX_SIGNUP_FIELD_LENGTH) throw new TypeError(`参数 ${field} 太长`)
  }
}

/** Page and main process apply the same test, each with its own words. */
export function assertPublishRequest(
  request: unknown,
  message: string,
): asserts request is PublishRequest {
  // Looks at the outer shape: the two texts may be empty, and the contents of task and link are
  // not examined. A link must be given as null when there is none, since undefined fails.
  const isValid =
    isRecord(request) &&
    typeof request.templateFileText === 'string' &&
    typeof request.datasetSnapshotText === 'string' &&
    isRecord(request.task) &&
    (request.link === null || isRecord(request.link))
  if (!isValid) throw new TypeError(message)
}

function assertAllowedKeys(record: JsonRecord, allowed: readonly string[], field: string): void {
  if (!hasOnlyKeys(record, allowed)) throw new TypeError(`参数 ${field} 包含未知字段`)
}

function assertAccountKey(value: unknown, field: string): void {
  if (!isAccountKey(value)) throw new TypeError(`参数 ${field} 必须是 16 位小写十六进制账号键`)
}
