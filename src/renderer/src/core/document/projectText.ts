import { shortRecords, type KnownRecords } from './knownRecords'
import type { PrintLog, Project } from './records'

/** Only its print records are looked into. */
export type SentProject = Pick<Project, 'printLogs'> & { readonly sheet: object }

type TextOf = (value: unknown, key: string) => string

/** Written in a moment, and long enough that there are few pieces to put together. */
const PIECE_ENTRIES = 1000

/**
 * What `JSON.stringify` gives. Given hundreds of thousands of rows at once, it takes many times as
 * long as in pieces, and the page stands still meanwhile. Known print records are only named.
 */
export function projectText(project: SentProject, known: KnownRecords | null = null): string {
  return recordText(project, (value, key) => {
    if (key === 'sheet') return recordText(project.sheet)
    if (key !== 'printLogs') return memberText(value)
    if (!known) return logsText(project.printLogs)
    const { sha256, logs } = shortRecords(project, known)
    return `{"sha256":"${sha256}","logs":${logsText(logs)}}`
  })
}

function logsText(logs: readonly (PrintLog | number)[]): string {
  return `[${join(logs.map((log) => (typeof log === 'number' ? `${log}` : recordText(log))))}]`
}

function recordText(record: object, textOf: TextOf = memberText): string {
  const members = Object.entries(record).filter(([, value]) => value !== undefined)
  return `{${join(members.map(([key, value]) => `${JSON.stringify(key)}:${textOf(value, key)}`))}}`
}

function memberText(value: unknown): string {
  if (!Array.isArray(value) || value.length <= PIECE_ENTRIES) return JSON.stringify(value)
  const pieces: string[] = []
  for (let start = 0; start < value.length; start += PIECE_ENTRIES) {
    pieces.push(JSON.stringify(value.slice(start, start + PIECE_ENTRIES)).slice(1, -1))
  }
  return `[${join(pieces)}]`
}

/** Appending copies nothing yet, as `Array.join` would. */
function join(texts: readonly string[]): string {
  let text = ''
  for (const next of texts) text += `${text && ','}${next}`
  return text
}
