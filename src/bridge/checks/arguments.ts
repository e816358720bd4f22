/*
 * Guards for simple arguments: each returns nothing when the value fits and throws a TypeError
 * otherwise. The `asserts` signatures narrow the value for the code after the call. The closed
 * sets of words share assertOneOf, which lists the allowed words in its message.
 */
import type { EditCommand, ExportDpi, LogLevel, WindowName } from '../records'

const WINDOW_NAMES: readonly WindowName[] = Object.freeze(['main', 'preview'])
const EDIT_COMMANDS: readonly EditCommand[] = Object.freeze(['copy', 'cut', 'paste'])
const LOG_LEVELS: readonly LogLevel[] = Object.freeze(['info', 'warn', 'error'])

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

export function assertEditCommand(value: unknown): asserts value is EditCommand {
  assertOneOf(value, 'command', EDIT_COMMANDS)
}

export function assertLogLevel(value: unknown): asserts value is LogLevel {
  assertOneOf(value, 'level', LOG_LEVELS)
}

/**
 * Compares without conversion, so 'Main' is no match for 'main'. String(value) also copes with a
 * symbol, on which the template literal alone would throw.
 */
function assertOneOf(value: unknown, field: string, allowed: readonly unknown[]): void {
  if (allowed.includes(value)) return
  throw new TypeError(`参数 ${field} 必须是 ${allowed.join(' / ')} 之一，收到：${String(value)}`)
}

export function assertPositiveNumber(value: unknown, field: string): asserts value is number {
  // Number.isFinite converts nothing: the text '5' is refused, as are NaN and Infinity.
  // Number(value) merely satisfies the type checker.
  if (!Number.isFinite(value) || Number(value) <= 0) {
    throw new TypeError(`参数 ${field} 必须是大于 0 的有限数字`)
  }
}

/** Leaving the value out is allowed. */
export function assertSerializable(value: unknown, field: string): void {
  if (value !== undefined && !hasJsonForm(value)) {
    throw new TypeError(`参数 ${field} 必须是可序列化的值`)
  }
}

function hasJsonForm(value: unknown): boolean {
  try {
    // JSON.stringify returns undefined for a function or a symbol and throws for a BigInt or a
    // circular object; both outcomes mean no JSON form.
    return JSON.stringify(value) !== undefined
  } catch {
    return false
  }
}

export function assertExportDpi(value: unknown): asserts value is ExportDpi {
  if (value !== 203 && value !== 300) throw new TypeError('参数 dpi 只能是 203 或 300')
}
