/** Content from the cloud failed a check; the message names the first one. */
export class TaskPackageValidationError extends Error {
  override readonly name = 'TaskPackageValidationError'
}

/** Nothing is wrong with it, but the cloud stores no more. */
export class ContentTooLargeError extends TaskPackageValidationError {}

const UTC_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/

export function refuse(message: string): never {
  throw new TaskPackageValidationError(message)
}

export function assertText(value: unknown, path: string): asserts value is string {
  if (typeof value !== 'string') refuse(`${path} 必须是文本`)
}

export function assertFilledText(value: unknown, path: string): asserts value is string {
  if (typeof value !== 'string' || value === '') refuse(`${path} 必须是非空文本`)
}

export function assertUtcTime(value: unknown, path: string): void {
  assertFilledText(value, path)
  if (!UTC_TIME.test(value) || Number.isNaN(Date.parse(value))) refuse(`${path} 必须是 UTC 时间`)
}

export function assertPositive(value: unknown, path: string): void {
  if (!Number.isFinite(value) || Number(value) <= 0) refuse(`${path} 必须是正数`)
}
