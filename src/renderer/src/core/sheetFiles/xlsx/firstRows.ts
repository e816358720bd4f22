import type { ArchivePart } from './unzip'

export const SHARED_TEXTS = /^xl\/sharedStrings\.xml$/i
export const WORKSHEET = /^xl\/worksheets\/[^/]+\.xml$/i

/** Where the first rows and their texts stand, unless a sheet is very unusual. */
const HEAD_BYTES = 4 * 1024 * 1024

/** The sheets cut after their first rows, and the shared texts after the last that those rows use. */
export function withFirstRows(parts: readonly ArchivePart[], rowCount: number): ArchivePart[] {
  let textCount = 1
  const cut = parts.map((part) => {
    if (!WORKSHEET.test(part.path)) return part
    const sheet = cutAfter(part, '</row>', rowCount, endOf(part))
    textCount = Math.max(textCount, usedTextCount(sheet))
    return sheet
  })
  return cut.map((part) =>
    SHARED_TEXTS.test(part.path) ? cutAfter(part, '</si>', textCount, '</sst>') : part,
  )
}

/** Unchanged when there are not so many. */
function cutAfter(part: ArchivePart, tag: string, count: number, ending: string): ArchivePart {
  const head = headOf(part)
  let end = 0
  for (let found = 0; found < count; found++) {
    const at = head.indexOf(tag, end)
    if (at < 0) return part
    end = at + tag.length
  }
  return { ...part, content: new TextEncoder().encode(head.slice(0, end) + ending) }
}

/** With the merged areas, which stand behind the rows. */
function endOf({ content }: ArchivePart): string {
  const end = new TextDecoder().decode(content.subarray(-HEAD_BYTES))
  return /<\/sheetData>.*/s.exec(end)?.[0] ?? '</sheetData></worksheet>'
}

function usedTextCount(sheet: ArchivePart): number {
  if (sheet.content.length > HEAD_BYTES) return Infinity
  const uses = [...headOf(sheet).matchAll(/ t="s"[^>]*><v>(\d+)</g)]
  return uses.reduce((most, [, index]) => Math.max(most, Number(index) + 1), 0)
}

function headOf({ content }: ArchivePart): string {
  return new TextDecoder().decode(content.subarray(0, HEAD_BYTES))
}
