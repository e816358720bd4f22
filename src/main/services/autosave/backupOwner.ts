import { open } from 'node:fs/promises'
import { hostname } from 'node:os'
import { appConfig } from '@/config/appConfig'
import { isRecord } from '@/core/document/jsonRecord'
import { sha256Of } from '../files/digest'
import { presentOrNull } from '../files/paths'
import type { ProjectFile } from '../files/projectFiles'

/** It comes first, so that the beginning of a large backup tells whose it is. */
const KEY = 'backupBy'
const SIGNATURE = /^\{\s*"backupBy": "([0-9a-f]{8}) (\d+)",/
const BEGINNING_BYTES = 100

/** A program with unsaved work writes its next backup before that. */
const ALIVE_MS = 2 * appConfig.autosaveIntervalMs

export interface Signature {
  owner: string
  writtenAtMs: number
}

/** A program is known by its computer and its data folder, which each user has for themselves. */
export function ownerOf(dataFolder: string): string {
  return sha256Of(hostname(), '\n', dataFolder).slice(0, 8)
}

export function signed(document: unknown, owner: string): unknown {
  if (!isRecord(document)) return document
  const signature = { [KEY]: `${owner} ${Date.now()}` }
  // An older version may have left a signature in the project itself.
  return { ...signature, ...document, ...signature }
}

/** The project as it was backed up. */
export function unsigned({ content, project }: ProjectFile) {
  const { [KEY]: _, ...own } = project as ProjectFile['project'] & { [KEY]?: unknown }
  return { content: content.replace(SIGNATURE, '{'), project: own }
}

/** Null for a backup that is missing, or that an older version has written. */
export async function readSignature(backup: string): Promise<Signature | null> {
  const file = await presentOrNull(open(backup))
  if (!file) return null
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(BEGINNING_BYTES), 0)
    const [, owner, time] = SIGNATURE.exec(buffer.toString('latin1', 0, bytesRead)) ?? []
    return owner ? { owner, writtenAtMs: Number(time) } : null
  } finally {
    await file.close()
  }
}

/** Whether its program may still be at work on the project. */
export function isAlive({ writtenAtMs }: Signature): boolean {
  return Math.abs(Date.now() - writtenAtMs) < ALIVE_MS
}
