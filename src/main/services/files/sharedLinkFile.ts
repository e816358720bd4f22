import { readFile } from 'node:fs/promises'
import { brand } from '@brands/registry'
import { createSharedLinkProject } from '@/core/document/fillDefaults'
import { isRecord } from '@/core/document/jsonRecord'
import { serializeProject, type ProjectParseResult } from '@/core/document/parseProject'
import type { SharedLink } from '@/core/document/records'
import { isPointer, parseSharedLink } from '@/core/document/sharedLink'
import { readMode, writeAtomically } from './atomicWrite'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { assertPath, hasExtension, isRegularFile, presentOrNull } from './paths'
import { prepare } from './projectText'

const PROJECT_EXTENSION = brand.fileTypes.project.extension

/** Throws unless a shortcut may stand at the path. */
export type AssertLocal = (path: string) => Promise<void>

const writingSharedLinks = new Set<string>()

/** Turns a project file into a shortcut to a shared template, or marks it to stay local. */
export async function writeSharedLink(
  log: FailureLog,
  path: unknown,
  value: unknown,
  assertLocal: AssertLocal,
): Promise<void> {
  assertPath(path)
  const link = parseSharedLink(value)
  if (!link || !hasExtension(path, PROJECT_EXTENSION))
    throw new FileServiceError('INVALID_ARGUMENT')
  if (writingSharedLinks.has(path)) throw new FileServiceError('WRITE_FAILED')
  writingSharedLinks.add(path)
  try {
    await mapFailure(log, 'WRITE_FAILED', () => rewrite(log, path, link, assertLocal))
  } finally {
    writingSharedLinks.delete(path)
  }
}

async function rewrite(
  log: FailureLog,
  path: string,
  link: SharedLink,
  assertLocal: AssertLocal,
): Promise<void> {
  await assertLocal(path)
  if (!(await isRegularFile(path))) throw new FileServiceError('NO_PERMISSION')
  const original = await readFile(path)
  const text = original.toString('utf8')
  const parsed = await prepare(log, text)
  assertMayBeLinked(parsed)

  const isShortcut = isPointer(parseSharedLink(parsed.project.sharedLink))
  if (isPointer(link) && !isShortcut) {
    await secureOriginal(log, path, original, assertLocal)
  }
  const isReplaced = await writeAtomically(log, path, contentFor(link, text, isShortcut), () =>
    holdsExactly(path, original),
  )
  if (!isReplaced) throw new FileServiceError('WRITE_FAILED')
}

function assertMayBeLinked({ project, versionTooNew }: ProjectParseResult): void {
  const kind = isRecord(project.cloud) ? project.cloud.kind : null
  if (kind === 'task' || kind === 'shared') throw new FileServiceError('CLOUD_CONTENT_FORBIDDEN')
  if (versionTooNew) throw new FileServiceError('FILE_CORRUPTED')
}

function contentFor(link: SharedLink, text: string, isShortcut: boolean): string {
  if (isPointer(link)) return serializeProject(createSharedLinkProject(link))
  if (isShortcut) throw new FileServiceError('INVALID_ARGUMENT')
  // Only the mark is new: the document itself must come out as the user left it.
  return JSON.stringify({ ...JSON.parse(text), sharedLink: link }, null, 2)
}

/** The shortcut replaces the whole document: until a full copy is on the disk, nothing is touched. */
async function secureOriginal(
  log: FailureLog,
  path: string,
  original: Buffer,
  assertLocal: AssertLocal,
): Promise<void> {
  const backupPath = backupPathOf(path)
  await assertLocal(backupPath)
  const isAbsent = async () => (await presentOrNull(isRegularFile(backupPath))) === null
  await writeAtomically(log, backupPath, original, isAbsent, await readMode(path))
  if (!(await holdsExactly(backupPath, original))) throw new FileServiceError('WRITE_FAILED')
}

async function holdsExactly(path: string, expected: Buffer): Promise<boolean> {
  return (await isRegularFile(path)) && (await readFile(path)).equals(expected)
}

function backupPathOf(path: string): string {
  return `${path.slice(0, -PROJECT_EXTENSION.length)}认领前.${PROJECT_EXTENSION}`
}
