import { isRecord, type JsonRecord } from './jsonRecord'

/** Enough for anyone who mends a file. A small one can have so many faults that they fill all memory. */
const MOST_MESSAGES = 1000

/** The kinds stand in the messages as they are written here. */
type Kind = 'string' | 'number' | 'boolean' | 'object' | 'array' | 'nullableString'

interface FieldRule {
  readonly kind: Kind
  readonly optional: boolean
  readonly values: readonly unknown[] | null
}

/** For fields that are read with a check of their own. */
export const UNCHECKED = null

/** In the order in which faults are named. */
export type Rules = Readonly<Record<string, FieldRule | typeof UNCHECKED>>
/** One for each field, so that no new one is forgotten. */
export type RulesOf<Value> = { readonly [Key in keyof Required<Value>]: Rules[string] }

export function required(kind: Kind, values: readonly unknown[] | null = null): FieldRule {
  return { kind, optional: false, values }
}

export function optional(kind: Kind, values: readonly unknown[] | null = null): FieldRule {
  return { kind, optional: true, values }
}

export function oneOf(texts: readonly string[]): FieldRule {
  return required('string', texts)
}

export const TEXT = required('string')
export const NUMBER = required('number')

/** Appends what is wrong with the fields; false only when the value has none. */
export function checkObject(
  value: unknown,
  path: string,
  rules: Rules,
  messages: string[],
): value is JsonRecord {
  if (!isRecord(value)) {
    messages.push(`${path} 必须是对象`)
    return false
  }
  for (const key in rules) {
    const rule = rules[key]
    if (!rule) continue
    const field = value[key]
    if (field === undefined) {
      if (!rule.optional) messages.push(`${path}.${key} 缺失；必须是 ${rule.kind}`)
    } else if (!isOfKind(field, rule.kind)) {
      messages.push(`${path}.${key} 必须是 ${rule.kind}`)
    } else if (rule.values && !rule.values.includes(field)) {
      messages.push(`${path}.${key} 必须是 ${rule.values.map(String).join(' / ')}`)
    }
  }
  return true
}

export function checkEntries(
  value: unknown,
  path: string,
  kind: 'string' | 'number',
  messages: string[],
): void {
  if (!Array.isArray(value)) return
  for (const [index, entry] of value.entries()) {
    if (typeof entry === kind) continue
    if (messages.length >= MOST_MESSAGES) return
    messages.push(`${path}[${index}] 必须是 ${kind}，不能推断或转换类型`)
  }
}

function isOfKind(value: unknown, kind: Kind): boolean {
  switch (kind) {
    case 'number':
      return Number.isFinite(value)
    case 'object':
      return isRecord(value)
    case 'array':
      return Array.isArray(value)
    case 'nullableString':
      return value === null || typeof value === 'string'
    default:
      return typeof value === kind
  }
}

export function forEachEntry(
  list: unknown,
  path: string,
  messages: readonly string[],
  check: (entry: unknown, path: string) => void,
): void {
  if (!Array.isArray(list)) return
  for (const [index, entry] of list.entries()) {
    if (messages.length >= MOST_MESSAGES) return
    check(entry, `${path}[${index}]`)
  }
}

/** For a field whose kind is checked with the record that holds it: one message is enough. */
export function checkNested(value: unknown, path: string, rules: Rules, messages: string[]): void {
  if (isRecord(value)) checkObject(value, path, rules, messages)
}
