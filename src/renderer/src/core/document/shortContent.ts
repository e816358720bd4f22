import { isRecord, readJson } from './jsonRecord'

/**
 * The text of a project's file in which each long list of its print records stands once: whoever
 * prints one sheet for months has the same rows in every record.
 */
export interface ShortContent {
  /** The file's digest and a number stand for a list. No file can hold its own digest. */
  content: string
  sha256: string
  /** The lists, as JSON. */
  lists: string
}

/** What the whole text says, and how many lists were put back into its records. */
export function readShortContent({ content, sha256, lists }: ShortContent) {
  const document = readJson(content)
  const known = readJson(lists) as unknown[]
  let listCount = 0
  const logs = isRecord(document) && Array.isArray(document.printLogs) ? document.printLogs : []
  for (const log of logs.filter(isRecord)) {
    for (const [key, value] of Object.entries(log)) {
      if (typeof value !== 'string' || !value.startsWith(sha256)) continue
      log[key] = known[Number(value.slice(sha256.length))]
      listCount++
    }
  }
  return { document, listCount }
}
