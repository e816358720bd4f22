import { resolve } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import { createWorkQueues } from '@main/services/files/workQueues'
import type { LogService } from '@main/services/log/logService'
import type { SecureFile } from '../storage/secureFile'

/** The user's own projects that printer mode writes. On the disk, since work outlasts a crash. */
interface Stored {
  /** Was open when printer mode began, and still is. Without a path it has yet to be given a place. */
  open: { path: string | null } | null
  /** Where the save dialog has approved a copy. */
  copies: string[]
}

/** More than anybody goes on with. */
const COPY_LIMIT = 200

export type LocalFiles = ReturnType<typeof createLocalFiles>

export function createLocalFiles(
  file: Pick<SecureFile<Stored>, 'read' | 'write'>,
  isPrinterMode: () => Promise<boolean>,
  log: Pick<LogService, 'warn'>,
) {
  const queue = createWorkQueues()
  /** What the main window says of its project. */
  let shown = { path: null as string | null, isChanged: false }
  /** Chosen for the project without a place, which is not written there yet. */
  let chosenPlace: string | null = null

  const read = async () => (await file.read()) ?? { open: null, copies: [] }

  /** In memory it holds in any case. */
  function update(change: (files: Stored) => Partial<Stored>): Promise<void> {
    return queue.run('', async () => {
      const files = await read()
      const next = { ...files, ...change(files) }
      if (JSON.stringify(next) === JSON.stringify(files)) return
      await file.write(next).catch((error: unknown) => {
        log.warn('保存本机工程的可写位置失败', error)
      })
    })
  }

  const hasPlaceToChoose = async () => (await read()).open?.path === null

  return {
    hasPlaceToChoose,
    openFilePath: () => shown.path,

    /** The rights have just become those of a print operator, but the work is the user's own. */
    async keepOpenFile(): Promise<Stored['open']> {
      const { path, isChanged } = shown
      const open = path === null && !isChanged ? null : { path }
      await update(() => ({ open }))
      return open
    },

    /** It has no project yet. */
    notePageLoaded(): void {
      shown = { path: null, isChanged: false }
      chosenPlace = null
    },

    noteUnsavedWork(isChanged: boolean): void {
      shown.isChanged = isChanged
    },

    /** Another project takes the place of the open one, or that has been given its first place. */
    async noteOpenFile(path: string | null): Promise<void> {
      shown.path = path
      const place = chosenPlace
      chosenPlace = null
      // Outside of it nothing is kept, and nobody who never signs in gets a file.
      if (!(await isPrinterMode())) return
      await update(({ open }) => {
        if (!open || path === null) return { open: null }
        return { open: isSame(path, open.path ?? place) ? { path } : null }
      })
    },

    async approvePlace(path: string): Promise<void> {
      if (await hasPlaceToChoose()) chosenPlace = path
    },

    approveCopy: (path: string) =>
      update(({ copies }) => ({
        copies: [...copies.filter((copy) => copy !== path), path].slice(-COPY_LIMIT),
      })),

    async isOpenFile(path: string): Promise<boolean> {
      const { open } = await read()
      return open !== null && isSame(path, open.path ?? chosenPlace)
    },

    isApprovedCopy: async (path: string) =>
      (await read()).copies.some((copy) => isSame(path, copy)),
  }
}

export function parseLocalFiles(value: unknown): Stored | null {
  if (!isRecord(value) || !Array.isArray(value.copies)) return null
  const { open, copies } = value
  const path = isRecord(open) ? open.path : undefined
  return {
    open: path === null || typeof path === 'string' ? { path } : null,
    copies: copies.filter((copy) => typeof copy === 'string'),
  }
}

function isSame(path: string, other: string | null): boolean {
  return other !== null && resolve(path) === resolve(other)
}
