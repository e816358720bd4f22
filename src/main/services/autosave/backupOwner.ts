import { open } from 'node:fs/promises'
import { hostname } from 'node:os'
import type { BackupAuthor } from '@bridge/records'
import { isRecord } from '@/core/document/jsonRecord'
import { sha256Of } from '../files/digest'
import { presentOrNull } from '../files/paths'
import type { ProjectFile } from '../files/projectFiles'

/** They come first, so that the beginning of a large backup tells whose it is. */
const KEY = 'backupBy'
const AUTHOR_KEY = 'backupAuthor'
const SIGNATURE =
  /^\{\s*"backupBy": "([0-9a-f]{8}) (\d+)",\s*"backupAuthor": "(\d+) ((?:[^"\\]|\\.)*)",/
const BEGINNING_BYTES = 1000
const LONGEST_NAME = 64

export interface Signature {
  readonly author: BackupAuthor
  readonly writtenAtMs: number
  /** Between the backups of its program, as long as that has unsaved work. */
  readonly intervalMs: number
}

/** Older versions have signed none. */
const UNSIGNED: Signature = { author: { id: '', name: '' }, writtenAtMs: 0, intervalMs: 0 }

/** A program is known by its computer and its data folder, which each user has for themselves. */
export function ownerOf(dataFolder: string): string {
  return sha256Of(hostname(), '\n', dataFolder).slice(0, 8)
}

export function newSignature(id: string, intervalMs: number): Signature {
  const user = process.env.USERNAME ?? process.env.USER ?? ''
  const names = [user, hostname()].map((name) => name.slice(0, LONGEST_NAME))
  const name = names.filter((each) => each !== '').join(' · ')
  return { author: { id, name }, writtenAtMs: Date.now(), intervalMs }
}

export function signed(document: unknown, { author, writtenAtMs, intervalMs }: Signature): unknown {
  if (!isRecord(document)) return document
  const signature = {
    [KEY]: `${author.id} ${writtenAtMs}`,
    [AUTHOR_KEY]: `${intervalMs} ${author.name}`,
  }
  // An older version may have left a signature in the project itself.
  return { ...signature, ...document, ...signature }
}

/** The project as it was backed up. */
export function unsigned(file: ProjectFile) {
  const { [KEY]: _, [AUTHOR_KEY]: __, ...project } = file.project as SignedProject
  return { project, content: () => file.content.replace(SIGNATURE, '{') }
}

type SignedProject = ProjectFile['project'] & { [KEY]?: unknown; [AUTHOR_KEY]?: unknown }

/** Null for a backup that is missing. */
export async function readSignature(backup: string): Promise<Signature | null> {
  const file = await presentOrNull(open(backup))
  if (!file) return null
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(BEGINNING_BYTES), 0)
    return parseSignature(buffer.toString('utf8', 0, bytesRead))
  } finally {
    await file.close()
  }
}

function parseSignature(beginning: string): Signature {
  const [, id, time, intervalMs, name = ''] = SIGNATURE.exec(beginning) ?? []
  if (!id) return UNSIGNED
  return {
    author: { id, name: JSON.parse(`"${name}"`) },
    writtenAtMs: Number(time),
    intervalMs: Number(intervalMs),
  }
}

/** Whether its program may still be at work: the next backup would have come by now. */
export function isAlive({ writtenAtMs, intervalMs }: Signature): boolean {
  return Math.abs(Date.now() - writtenAtMs) < 2 * intervalMs
}
