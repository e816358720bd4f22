import { readFile } from 'node:fs/promises'
import { isRecord } from '@/core/document/jsonRecord'
import { serializeProject } from '@/core/document/parseProject'
import type { ConditionalWrite, FileContent, FileDigest } from '@bridge/records'
import { writeAtomically } from './atomicWrite'
import { digest, sha256Of } from './digest'
import { DiskDigestChanged, FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { hasExtension, isRegularFile } from './paths'
import { formatProjectForWrite, prepare, prepareForWrite } from './projectText'

const SHA256 = /^[0-9a-f]{64}$/
/** Only the product with online product data updates project files that are not open. */
const BOUND_PROJECT_EXTENSION = 'nrlp'

export async function read(log: FailureLog, path: string): Promise<string> {
  const { content } = await readWithDigest(log, path)
  return content
}

/** The digest is that of the very bytes that gave the text. */
export async function readWithDigest(log: FailureLog, path: string): Promise<FileContent> {
  const bytes = await mapFailure(log, 'FILE_IO_ERROR', () => readFile(path))
  const content = bytes.toString('utf8')
  await prepare(log, content)
  return { content, sha256: sha256Of(bytes) }
}

export async function write(
  log: FailureLog,
  path: string,
  text: unknown,
  mode?: number,
): Promise<void> {
  await writeAtomically(log, path, await formatProjectForWrite(log, text), undefined, mode)
}

export async function writeWithDigest(
  log: FailureLog,
  path: string,
  text: unknown,
): Promise<FileDigest> {
  const content = await formatProjectForWrite(log, text)
  await writeAtomically(log, path, content)
  return { sha256: sha256Of(content) }
}

/** Writes only over the file that the page knows; null stands for no file. */
export async function writeIfDigest(
  log: FailureLog,
  path: string,
  text: unknown,
  expected: string | null,
): Promise<ConditionalWrite> {
  if (expected !== null && !SHA256.test(expected)) throw new FileServiceError('INVALID_ARGUMENT')
  const content = await formatProjectForWrite(log, text)
  let reason: Refusal = 'CHANGED'
  const isWritten = await writeAtomically(log, path, content, async () => {
    const refusal = await refusalFor(log, path, expected)
    if (refusal) reason = refusal
    return refusal === null
  })
  return isWritten ? { written: true, sha256: sha256Of(content) } : { written: false, reason }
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
  text: unknown,
  expected: string,
): Promise<boolean> {
  if (!hasExtension(path, BOUND_PROJECT_EXTENSION) || !(await isRegularFile(path))) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  const { project, versionTooNew } = await prepareForWrite(log, text)
  if (versionTooNew || isRecord(project.cloud) || isRecord(project.sharedLink)) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  return writeAtomically(
    log,
    path,
    serializeProject(project),
    async () => (await readFile(path, 'utf8')) === expected,
  )
}
