import { serializeProject } from '@/core/document/parseProject'
import type { PrintLog, Project } from '@/core/document/records'

const encoder = new TextEncoder()

/** Cannot be found inside a text of the project: there a line break is written as two characters. */
const NO_LOGS = '\n  "printLogs": []'
const BEFORE_LOGS = '\n  "printLogs": ['
const AFTER_LOGS = '\n  ]'
const BETWEEN_LOGS = ','

/** Print records are never changed, and are nearly all of a project that was printed for months. */
const knownBytes = new WeakMap<PrintLog, Uint8Array>()

/**
 * The only form in which projects are written: the bytes of `serializeProject`, in parts that follow
 * one another.
 */
export function projectBytes(project: Project): Uint8Array[] {
  const [first, ...others] = project.printLogs.map(bytesOf)
  if (!first) return [encoder.encode(serializeProject(project))]
  const [before = '', after = ''] = serializeProject({ ...project, printLogs: [] }).split(NO_LOGS)
  return [
    encoder.encode(before + BEFORE_LOGS),
    first.subarray(BETWEEN_LOGS.length),
    ...others,
    encoder.encode(AFTER_LOGS + after),
  ]
}

/** With what stands between it and the one before. */
function bytesOf(log: PrintLog): Uint8Array {
  const known = knownBytes.get(log)
  if (known) return known
  // Alone in a project it is laid out as deep inside as among others.
  const text = JSON.stringify({ printLogs: [log] }, null, 2)
  const own = text.slice(`{${BEFORE_LOGS}`.length, -`${AFTER_LOGS}\n}`.length)
  const bytes = encoder.encode(BETWEEN_LOGS + own)
  knownBytes.set(log, bytes)
  return bytes
}
