import { scene } from '@/config/scene'
import type { LabelElement, LabelLayout } from '@/core/document/records'
import { parseTemplateFile, type TemplateFile } from '@/core/document/templateFile'
import { fileNameOf } from '@/core/filePath'

/** The text of each template file, by its path. */
export type LibrarySources = Readonly<Record<string, string>>

export interface LibraryEntry {
  /** The file's name. */
  readonly key: string
  readonly name: string
  readonly label: LabelLayout
  readonly elements: readonly LabelElement[]
  readonly content: string
}

/** None ships so far. A file added here has to carry its own label layout. */
const BUILT_IN_SOURCES: LibrarySources = {}

export function loadLibraryEntries(sources: LibrarySources = BUILT_IN_SOURCES) {
  const entries: LibraryEntry[] = []
  const invalidKeys: string[] = []
  for (const [path, content] of Object.entries(sources)) {
    const key = fileNameOf(path)
    try {
      const { file } = parseTemplateFile(content)
      const { label, template } = file
      entries.push({ key, name: nameOf(file, key), label, elements: template.elements, content })
    } catch {
      invalidKeys.push(key)
    }
  }
  return { entries: entries.toSorted((a, b) => a.key.localeCompare(b.key, 'zh-CN')), invalidKeys }
}

function nameOf({ template, meta }: TemplateFile, key: string): string {
  const extension = new RegExp(`\\.(bvkt|${scene.fileTypes.template.extension})$`, 'i')
  return template.name.trim() || meta.name.trim() || key.replace(extension, '')
}
