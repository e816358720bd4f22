import type { LegacyPrintRecordInput, PrintRecordInput } from '@contract/index'

/** Null for a task's record, in whichever form. */
export function distributionIdOf(record: PrintRecordInput): string | null {
  return 'source' in record && record.source.kind === 'distribution'
    ? record.source.distributionId
    : null
}

/** The form in which the task queue holds a record; null for that of a shared template. */
export function toLegacyRecord(record: PrintRecordInput): LegacyPrintRecordInput | null {
  if (!('source' in record)) return record
  const { source, ...common } = record
  if (source.kind !== 'task') return null
  return { ...common, taskId: source.taskId, taskRevision: source.taskRevision }
}
