import { assertPageSizeMicrons } from '@bridge/checks/pageSize'
import type { PageSizeMicrons } from '@/core/printing/pageSize'

export {
  assertBoolean,
  assertEditCommand,
  assertExportDpi,
  assertLogLevel,
  assertString,
  assertWindowName,
} from '@bridge/checks/arguments'

/** Answers a record of its own, so that nothing else a page put there travels on. */
export function assertPrintPageSize(value: unknown): PageSizeMicrons {
  assertPageSizeMicrons(value)
  return { width: value.width, height: value.height }
}
