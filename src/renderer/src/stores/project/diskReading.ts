import { parseProject } from '@/core/document/parseProject'
import type { FileErrorCode } from '@/core/fileErrorCode'
import type { ProjectContext } from './projectContext'
import type { IncomingProject } from './showProject'

interface ReadOptions {
  /** A look at the open file, which does not count as the user opening it. */
  readonly passive?: boolean
  /** A failure is told only while this holds. */
  readonly isCurrent?: () => boolean
}

const always = () => true

/** Project files as they lie on the disk. */
export function diskReading({ failures }: Pick<ProjectContext, 'failures'>) {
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
    const answer = await api.file.readWithDigest(path, passive)
    const refuse = (code: FileErrorCode) => {
      if (isCurrent()) failures.reportFileError(code, path)
      return null
    }
    if (!answer.ok) return refuse(answer.error.code)
    const { content, sha256 } = answer.data
    const incoming = { ...parseProject(content), path, sha256 }
    return isForAccount(incoming) ? refuse('CLOUD_CONTENT_FORBIDDEN') : incoming
  }

  return { diskDigest, readDiskProject }
}

/** Received from an office: it opens only for the account that it was sent to. */
export function isForAccount({ project }: Pick<IncomingProject, 'project'>): boolean {
  return project.receivedSharedDesktop === true
}
