/*
 * Checks the outer shape of a preview snapshot and throws the caller's messages. The contents of
 * the sheet, print settings and label are left unexamined.
 */
import type { PreviewSnapshot } from '../records'
import { isRecord } from '@/core/document/jsonRecord'
import type { RecordMessages } from './recordMessages'

export function assertPreviewSnapshot(
  value: unknown,
  messages: RecordMessages,
): asserts value is PreviewSnapshot {
  if (!isRecord(value)) throw new TypeError(messages.notRecord)
  if (!hasDocument(value) || !hasPurpose(value)) throw new TypeError(messages.invalid)
}

/**
 * A template must be a record or an explicit null.
 */
function hasDocument({ sheet, printConfig, label, template }: Record<string, unknown>): boolean {
  return (
    [sheet, printConfig, label].every((part) => typeof part === 'object' && part !== null) &&
    (template === null || isRecord(template))
  )
}

function hasPurpose({ purpose, reprintOf }: Record<string, unknown>): boolean {
  if (purpose === 'reprint') return typeof reprintOf === 'string' && reprintOf !== ''
  // A missing purpose is treated like 'print', and a missing reprintOf like null.
  return (purpose === undefined || purpose === 'print') && (reprintOf ?? null) === null
}
