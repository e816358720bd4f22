import { readProject } from '@/core/document/parseProject'
import { readShortContent } from '@/core/document/shortContent'
import type { ProjectContext } from './projectContext'
import type { IncomingProject } from './applyProject'

interface ReadOptions {
  /** A look at the open file, which does not count as the user opening it. */
  readonly passive?: boolean
  /** A failure is told only while this holds. */
  readonly isCurrent?: () => boolean
}

const always = () => true

/** Project files as they lie on the disk. */
export function diskReading({ failures, sender }: Pick<ProjectContext, 'failures' | 'sender'>) {
  /** Null without a file. Throws when the digest cannot be had. */
  async function diskDigest(path: string, isCurrent = always): Promise<string | null> {
    const answer = await api.file.digest(path)
    if (answer.ok) return answer.data?.sha256 ?? null
    if (isCurrent()) failures.reportFileError(answer.error.code, path)
    throw new Error(answer.error.code)
  }

  /** Null when it cannot be read, which the user is told. */
  async function readDiskProject(
    path: string,
    { passive = false, isCurrent = always }: ReadOptions = {},
  ): Promise<IncomingProject | null> {
    const answer = await api.file.readInShort(path, passive)
    if (!answer.ok) {
      if (isCurrent()) failures.reportFileError(answer.error.code, path)
      return null
    }
    const { sha256 } = answer.data
    const parsed = readProject(readShortContent(answer.data).document)
    sender.noteRecords(sha256, parsed.project)
    return { ...parsed, path, sha256 }
  }

  return { diskDigest, readDiskProject }
}

/** Received from an office: it opens only through the account that is signed in. */
export function isForAccount({ project }: Pick<IncomingProject, 'project'>): boolean {
  return project.receivedSharedDesktop === true
}
