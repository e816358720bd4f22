import { keptPrintLogs } from '../printLogs/keptPrintLogs'
import { isRecord } from './jsonRecord'
import type { PrintLog, Project } from './records'

/**
 * The print records in one version of a project's file. They are most of an old project and never
 * change: what page and main process both have of the last version read or written, the page does
 * not send again.
 */
export interface KnownRecords {
  readonly sha256: string
  readonly logs: readonly PrintLog[]
}

/** The records of the file with this digest, which holds this project. */
export function knownRecords(sha256: string, { printLogs }: Project): KnownRecords {
  return { sha256, logs: keptPrintLogs(printLogs) }
}

/**
 * What a page sends in the place of a project's print records. Numbers stand for those of the file
 * with this digest.
 */
interface ShortRecords {
  sha256: string
  logs: (PrintLog | number)[]
}

export function shortRecords(
  project: Pick<Project, 'printLogs'>,
  { sha256, logs }: KnownRecords,
): ShortRecords {
  const places = new Map(logs.map((log, place) => [log, place]))
  return { sha256, logs: project.printLogs.map((log) => places.get(log) ?? log) }
}

/** Undefined when the document names records of another version than the known one. */
export function withAllRecords(document: unknown, known: KnownRecords | null): unknown {
  if (!isRecord(document) || !isRecord(document.printLogs)) return document
  const { sha256, logs } = document.printLogs
  // Something else than records: the check of the document says so.
  if (!Array.isArray(logs)) return document
  if (!known || sha256 !== known.sha256) return undefined
  const printLogs = logs.map((log: unknown) => (typeof log === 'number' ? known.logs[log] : log))
  return { ...document, printLogs }
}
