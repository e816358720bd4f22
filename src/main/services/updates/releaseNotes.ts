import { isRecord } from '@/core/document/jsonRecord'

/** A feed has its notes as one text or as a list of entries, and either may hold markup. */
export function toPlainNotes(notes: unknown): string {
  if (typeof notes === 'string') return stripMarkup(notes)
  if (!Array.isArray(notes)) return ''
  return notes
    .map((entry) => (isRecord(entry) && typeof entry.note === 'string' ? entry.note : ''))
    .map(stripMarkup)
    .filter((note) => note !== '')
    .join('\n')
}

function stripMarkup(text: string): string {
  // Behind the last ">" every "<" would be searched to the end in vain.
  const end = text.lastIndexOf('>') + 1
  return (text.slice(0, end).replace(/<[^>]*>/g, ' ') + text.slice(end))
    .replace(/[ \t]+/g, ' ')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
