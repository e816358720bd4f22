/*
 * Builds groups of request methods from a table that lists one check per argument.
 * `checkedMethods` turns each table entry into an async method, so a check that throws rejects the
 * call. The small factories further down bind a field name to an assertion, for use in such
 * tables.
 */
import { assertSerializable, assertString } from '@bridge/checks/arguments'
import {
  assertNonNegativeInteger,
  assertOptionalRevision,
  assertOptionalString,
  assertPositiveInteger,
  assertStatus,
  assertUuid,
} from '@bridge/checks/cloudArguments'
import type { RequestMain } from '@bridge/mainProcess'

/** Throws when the argument is not what its method takes. */
type Check = (value: unknown) => void

/**
 * `Required` makes optional parameters count too: leaving out the check of an optional argument is
 * a type error, where otherwise that argument would be cut off without notice.
 */
type ChecksOf<Methods> = {
  readonly [Name in keyof Methods]: Methods[Name] extends (...args: infer Args) => unknown
    ? { readonly [Index in keyof Required<Args>]: Check }
    : never
}

/** For each name a method that checks its arguments and asks the channel `PREFIX:NAME`. */
export function checkedMethods<Methods>(
  request: RequestMain,
  prefix: string,
  checks: ChecksOf<Methods>,
): Methods {
  const ask = request as (channel: string, ...args: unknown[]) => Promise<unknown>
  const methods = Object.entries<readonly Check[]>(checks).map(([name, argumentChecks]) => [
    name,
    async (...args: unknown[]) => {
      // Checks run for omitted arguments as well, which are undefined here, so the check of an
      // optional argument must accept that.
      argumentChecks.forEach((check, index) => check(args[index]))
      // Surplus arguments are dropped, yet omitted ones are not filled in: with three checks, one
      // argument is sent as one and five as three.
      return ask(`${prefix}:${name}`, ...args.slice(0, argumentChecks.length))
    },
  ])
  return Object.fromEntries(methods) as Methods
}

type NamedCheck = (field: string) => Check

export const text: NamedCheck = (field) => (value) => assertString(value, field)
export const optionalText: NamedCheck = (field) => (value) => assertOptionalString(value, field)
export const uuid: NamedCheck = (field) => (value) => assertUuid(value, field)
export const positive: NamedCheck = (field) => (value) => assertPositiveInteger(value, field)
export const nonNegative: NamedCheck = (field) => (value) => assertNonNegativeInteger(value, field)
/** The main process knows its form. */
export const record: NamedCheck = (field) => (value) => assertSerializable(value, field)
export const optionalRevision: Check = (value) => assertOptionalRevision(value)
export const status = (message: string) => (value: unknown) => assertStatus(value, message)
