import { rename, rm } from 'node:fs/promises'
import { mapFailure, type FailureLog } from '../files/fileErrors'
import { outwaitHolder } from '../files/heldFiles'
import { ownerOf, readSignature, type Signature } from './backupOwner'
import type { BackupPaths } from './backupPath'

export interface Backup {
  readonly path: string
  readonly signature: Signature
}

/**
 * Whose a backup is, and when it may go. Computers that share a folder have the same project open:
 * what another one has backed up is the unsaved work of its user, who alone may do without it. Nor
 * does this program's own go, or give way to the next, before its user knows of it.
 */
export function createBackupPlaces(log: FailureLog, folder: () => string) {
  /** By the time of their writing. */
  const known = new Set<number>()
  const isKnown = ({ signature }: Backup) => known.has(signature.writtenAtMs)
  const me = () => ownerOf(folder())
  const change = (work: () => Promise<void>) =>
    mapFailure(log, 'FILE_IO_ERROR', () => outwaitHolder(work))

  async function find(path: string): Promise<Backup | null> {
    const signature = await mapFailure(log, 'FILE_IO_ERROR', () => readSignature(path))
    return signature && { path, signature }
  }

  /** The newest first. */
  async function ownBackups({ usual, keptFor }: BackupPaths): Promise<Backup[]> {
    return [await find(usual), await find(keptFor(me()))]
      .filter((backup) => backup !== null)
      .filter(({ signature }) => ['', me()].includes(signature.author.id))
      .toSorted((one, other) => other.signature.writtenAtMs - one.signature.writtenAtMs)
  }

  return {
    ownBackups,

    /** Of another program, as long as its user has not come back for it. */
    async othersBackup({ usual }: BackupPaths, author?: unknown): Promise<Backup | null> {
      const backup = await find(usual)
      const id = backup?.signature.author.id
      return id && id !== me() && (author ?? id) === id ? backup : null
    },

    async placeToWrite(paths: BackupPaths): Promise<string> {
      const replaceable = (await ownBackups(paths)).find(isKnown)
      if (replaceable) return replaceable.path
      return (await find(paths.usual)) ? paths.keptFor(me()) : paths.usual
    },

    noteKnown: ({ writtenAtMs }: Signature) => void known.add(writtenAtMs),
    noteUnread: ({ writtenAtMs }: Signature) => void known.delete(writtenAtMs),

    async clearKnown(paths: BackupPaths): Promise<void> {
      for (const { path } of (await ownBackups(paths)).filter(isKnown))
        await change(() => rm(path, { force: true }))
    },

    /** Puts a backup where its own program looks too, and no other: unless more of his lies there. */
    async setAside({ path, signature }: Backup, { keptFor }: BackupPaths): Promise<void> {
      const place = keptFor(signature.author.id)
      if (!(await find(place))) await change(() => rename(path, place))
    },
  }
}
