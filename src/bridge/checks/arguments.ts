import type { LogLevel, WindowName } from '../records'

export const WINDOW_NAMES: readonly WindowName[] = Object.freeze(['main', 'preview'])
export const LOG_LEVELS: readonly LogLevel[] = Object.freeze(['info', 'warn', 'error'])

/** Only the empty text is refused; blanks may be meant. */
export function assertString(value: unknown, field: string): asserts value is string {
  if (typeof value !== 'string' || value === '') {
    throw new TypeError(`参数 ${field} 必须是非空字符串`)
  }
}

export function assertBoolean(value: unknown, field: string): asserts value is boolean {
  if (typeof value !== 'boolean') throw new TypeError(`${field} 必须是布尔值`)
}

export function assertWindowName(value: unknown): asserts value is WindowName {
  assertOneOf(value, 'name', WINDOW_NAMES)
}

export function assertLogLevel(value: unknown): asserts value is LogLevel {
  assertOneOf(value, 'level', LOG_LEVELS)
}

function assertOneOf(value: unknown, field: string, allowed: readonly unknown[]): void {
  if (allowed.includes(value)) return
  throw new TypeError(`参数 ${field} 必须是 ${allowed.join(' / ')} 之一，收到：${String(value)}`)
}
