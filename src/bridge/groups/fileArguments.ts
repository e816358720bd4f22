import type { FileResult } from '../records'

/** Files answer a bad argument like every other failure: with a result. */
export const invalidFileArgument: FileResult<never> = Object.freeze({
  ok: false,
  error: Object.freeze({ code: 'INVALID_ARGUMENT' }),
})

/** A path or a file name. */
export function validFileString(value: unknown): boolean {
  return typeof value === 'string' && !value.includes('\0') && value.trim() !== ''
}

export function isString(value: unknown): boolean {
  return typeof value === 'string'
}
