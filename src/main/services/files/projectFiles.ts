import { readFile } from 'node:fs/promises'
import { scene } from '@/config/scene'
import { isRecord } from '@/core/document/jsonRecord'
import { readProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import type { ShortContent } from '@/core/document/shortContent'
import type { FileDigest } from '@bridge/records'
import { writeAtomically } from './atomicWrite'
import { digest, sha256Of } from './digest'
import { DiskDigestChanged, FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { hasExtension, isRegularFile } from './paths'
import { projectBytes } from './projectBytes'
import { readContent } from './projectContent'
import { prepareForWrite } from './projectText'

const SHA256 = /^[0-9a-f]{64}$/

/** The project that a file with this digest holds. */
export interface StoredProject extends FileDigest {
  project: Project
}

/** What was read, and what it says: whoever judges it need not parse it again. */
export interface ProjectFile extends StoredProject {
  /** Decoded when it is asked for: an opening needs only the short form. */
  readonly content: string
  readonly short: ShortContent
}

/** The digest is that of the very bytes that gave the text. */
export async function read(log: FailureLog, path: string): Promise<ProjectFile> {
  const bytes = await mapFailure(log, 'FILE_IO_ERROR', () => readFile(path))
  const sha256 = sha256Of(bytes)
  const [short, { project }] = await mapFailure(log, 'FILE_CORRUPTED', () => {
    const content = readContent(bytes, sha256)
    return [content.short, readProject(content.document)] as const
  })
  return {
    get content() {
      return bytes.toString()
    },
    short,
    sha256,
    project,
  }
}

export async function write(
  log: FailureLog,
  path: string,
  document: unknown,
  mode?: number,
): Promise<StoredProject> {
  const { project } = await prepareForWrite(log, document)
  const bytes = projectBytes(project)
  await writeAtomically(log, path, bytes, undefined, mode)
  return { sha256: sha256Of(...bytes), project }
}

/** Writes only over the file that the page knows; null stands for no file. */
export async function writeIfDigest(
  log: FailureLog,
  path: string,
  document: unknown,
  expected: string | null,
): Promise<StoredProject | Refusal> {
  if (expected !== null && !SHA256.test(expected)) throw new FileServiceError('INVALID_ARGUMENT')
  const { project } = await prepareForWrite(log, document)
  const bytes = projectBytes(project)
  let reason: Refusal = 'CHANGED'
  const isWritten = await writeAtomically(log, path, bytes, async () => {
    const refusal = await refusalFor(log, path, expected)
    if (refusal) reason = refusal
    return refusal === null
  })
  return isWritten ? { sha256: sha256Of(...bytes), project } : reason
}

type Refusal = 'MISSING' | 'CHANGED'

async function refusalFor(
  log: FailureLog,
  path: string,
  expected: string | null,
): Promise<Refusal | null> {
  try {
    const found = await digest(log, path)
    if ((found?.sha256 ?? null) === expected) return null
    return found ? 'CHANGED' : 'MISSING'
  } catch (error) {
    // Somebody is writing to it right now.
    if (error instanceof DiskDigestChanged) return 'CHANGED'
    throw error
  }
}

/** False when the file no longer holds the expected text. */
export async function writeIfUnchanged(
  log: FailureLog,
  path: string,
  document: unknown,
  expected: string,
): Promise<boolean> {
  if (!hasExtension(path, scene.fileTypes.project.extension) || !(await isRegularFile(path))) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  const { project, versionTooNew } = await prepareForWrite(log, document)
  if (versionTooNew || isRecord(project.cloud) || isRecord(project.sharedLink)) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  return writeAtomically(
    log,
    path,
    projectBytes(project),
    async () => (await readFile(path, 'utf8')) === expected,
  )
}
