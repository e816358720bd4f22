/*
 * Small checks from which the request parsers are built. Those that return the value throw when it
 * does not fit, so their callers can use the result directly. `isTextOf` and `isListOf` only
 * answer yes or no, and leave the message to the caller.
 */
import type { z } from 'zod'
import { assertString } from '@bridge/checks/arguments'
import {
  assertNonNegativeInteger,
  assertOptionalString,
  assertPositiveInteger,
  assertRecord,
  assertStatus,
} from '@bridge/checks/cloudArguments'
import { hasOnlyKeys } from '@bridge/checks/cloudPayloads'
import { uuidSchema } from '@contract/index'
import type { JsonRecord } from '@/core/document/jsonRecord'

/** Each answers the accepted value, or throws what the page then sees as a rejected request. */

export function text(value: unknown, field: string): string {
  assertString(value, field)
  return value
}

export function optionalText(value: unknown, field: string): string | undefined {
  assertOptionalString(value, field)
  return value
}

export function shortText(value: unknown, field: string, maxLength: number, label: string): string {
  assertString(value, field)
  // The limit itself is allowed: with 30, a text of 30 passes and one of 31 is refused. `length`
  // counts UTF-16 units, so a character outside the basic plane takes two.
  if (value.length > maxLength) refuse(`${label}最多 ${maxLength} 个字符`)
  return value
}

export function positiveInteger(value: unknown, field: string): number {
  assertPositiveInteger(value, field)
  return value
}

export function nonNegativeInteger(value: unknown, field: string): number {
  assertNonNegativeInteger(value, field)
  return value
}

export function optionalRevision(value: unknown): number | undefined {
  return value === undefined ? undefined : positiveInteger(value, 'revision')
}

export function status(value: unknown, message: string): 'active' | 'disabled' {
  assertStatus(value, message)
  return value
}

export function parsed<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  // The schema's output is returned, not the value that came in, so callers must go on with the
  // result. The details of a failure are dropped for one fixed message.
  const result = schema.safeParse(value)
  return result.success ? result.data : refuse('云端请求参数格式无效')
}

export function uuid(value: unknown): string {
  return parsed(uuidSchema, value)
}

/** The label names the record in both refusals. */
export function strictRecord(value: unknown, keys: readonly string[], label: string): JsonRecord {
  // First the type, since the key check needs a record. Missing keys pass and are left to the
  // caller.
  assertRecord(value, `${label}格式无效`)
  assertOnlyKeys(value, keys, label)
  return value
}

export function assertOnlyKeys(record: JsonRecord, keys: readonly string[], label: string): void {
  if (!hasOnlyKeys(record, keys)) refuse(`${label}包含未知字段`)
}

export function isTextOf(value: unknown, minLength: number, maxLength = Infinity): value is string {
  return typeof value === 'string' && value.length >= minLength && value.length <= maxLength
}

export function isListOf(value: unknown, minLength: number, maxLength: number): value is unknown[] {
  return Array.isArray(value) && value.length >= minLength && value.length <= maxLength
}

/**
 * The declared `never` lets callers write `if (...) refuse(...)` and have the value narrowed after
 * it, or use the call as the last branch of a `?:`.
 */
export function refuse(message: string): never {
  throw new TypeError(message)
}
