import { z } from 'zod'

export const MIB = 1024 * 1024

/** Lengths count UTF-16 code units, as `length` does. The validator's own count code points. */
export function text(min: number, max = Infinity) {
  return z
    .string()
    .refine((value) => value.length >= min, `至少需要 ${min} 个字符`)
    .refine((value) => value.length <= max, `最多 ${max} 个字符`)
}

export function trimmedText(min: number, max: number) {
  return z.string().trim().pipe(text(min, max))
}

export const filledText = text(1)
/** The letters in the name of a task or a distribution. */
export const MAX_PUBLISHED_NAME_LENGTH = 80
export const publishedName = text(1, MAX_PUBLISHED_NAME_LENGTH)
export const MAX_NOTE_LENGTH = 200
export const note = text(0, MAX_NOTE_LENGTH)
export const count = z.int().min(0)
/** Versions and revisions are numbered from 1. */
export const ordinal = z.int().min(1)
/** Paths and queries carry numbers as text. */
export const ordinalFromText = z.coerce.number().int().min(1)
export const activeOrDisabled = z.enum(['active', 'disabled'])
export const freeRecord = z.record(z.string(), z.unknown())

export function isDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length
}

export const NOTHING_TO_CHANGE = '至少提供一个修改字段'

/** A key whose value is undefined survives parsing, but is gone once the request is sent. */
export function hasChange(fields: object): boolean {
  return Object.values(fields).some((value) => value !== undefined)
}
