import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { BackupState, FileResult } from '@bridge/records'
import { autosaveIntervalOf } from '@/core/autosaveInterval'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import {
  assertContentAllowed,
  assertReadAllowed,
  assertWriteAllowed,
  isCloudForbidden,
} from '../cloud/fileGuards'
import { noteOpenedContent, textAsSent } from '../cloud/printerPolicy'
import { readMode } from '../files/atomicWrite'
import { FileServiceError, mapFailure, type FailureLog } from '../files/fileErrors'
import type { FileService } from '../files/fileService'
import { assertPath } from '../files/paths'
import { createWorkQueues } from '../files/workQueues'
import type { SettingsStore } from '../settings/settingsStore'
import { waitAtMost } from '../waitAtMost'
import { isAlive, newSignature, ownerOf, signed, unsigned } from './backupOwner'
import { backupPaths, type BackupPaths } from './backupPath'
import { createBackupPlaces, type Backup } from './backupPlaces'
import { isBackupNewer } from './isBackupNewer'
import { createLiveBackup } from './liveBackup'

interface AutosaveDependencies {
  files: FileService
  log: FailureLog
  settings: Pick<SettingsStore, 'get'>
  /** Answers the data folder. */
  folder: () => string
}

/**
 * Takes the path of the open project, or null for one that was never saved. An author is another
 * program, whose backup `check` has found.
 */
export interface AutosaveService {
  write: (basePath: unknown, text: unknown) => Promise<FileResult<void>>
  /** Nothing reaches the disk, unless the page ends before it writes or clears its backup. */
  updateLive: (basePath: unknown, text: unknown) => Promise<FileResult<void>>
  /** The page has ended. */
  writeLive: () => Promise<void>
  check: (basePath: unknown) => Promise<FileResult<BackupState>>
  read: (basePath: unknown, author?: unknown) => Promise<FileResult<string>>
  /** What an author has left stays, for him alone. */
  clear: (basePath: unknown, author?: unknown) => Promise<FileResult<void>>
}

/** The program ends behind it, and a folder on the network may never answer. */
const LAST_WRITE_LIMIT_MS = 10_000
const OWNER_ONLY = 0o600
const NO_BACKUP: BackupState = { exists: false, newer: false }

export function createAutosaveService(dependencies: AutosaveDependencies): AutosaveService {
  const { files, log, settings, folder } = dependencies
  const queues = createWorkQueues()
  const places = createBackupPlaces(log, folder)
  const live = createLiveBackup()

  /** All work on one backup runs in the order it arrived: a clear removes what was written before. */
  function perform<T>(
    basePath: unknown,
    operation: (paths: BackupPaths, project: string | null) => Promise<T>,
  ): Promise<FileResult<T>> {
    return files.toFileResult(async () => {
      if (basePath !== null) assertPath(basePath)
      const paths = await backupPaths(basePath, folder)
      return queues.run(paths.usual, () => operation(paths, basePath))
    })
  }

  async function write(paths: BackupPaths, project: string | null, document: unknown) {
    const path = await places.placeToWrite(paths)
    await assertWriteAllowed(path, document)
    if (project === null) await createFolder(log, dirname(path))
    const signature = newSignature(ownerOf(folder()), intervalFrom(settings))
    await files.write(path, signed(document, signature), await backupMode(project))
    places.noteKnown(signature)
  }

  /** One that cannot be read for now stays until it can. */
  async function read({ path, signature }: Backup, action: string) {
    await assertReadAllowed(path, action)
    places.noteUnread(signature)
    const file = unsigned(await files.read(path))
    await assertContentAllowed(file.project, action)
    places.noteKnown(signature)
    return file
  }

  /** Its user will look for it, and this program may end before it writes one of its own. */
  async function takeOver(others: Backup, paths: BackupPaths, writeOwn: () => Promise<void>) {
    try {
      await writeOwn()
      await places.setAside(others, paths)
    } catch (error) {
      // It stays where it is, and will be offered again.
      log.error('接手别人的自动保存备份', error)
    }
  }

  async function check(backup: Backup | null, project: string | null): Promise<BackupState> {
    try {
      if (project !== null) await assertReadAllowed(project, 'autosave:check')
      if (!backup) return NO_BACKUP
      const file = await read(backup, 'autosave:check')
      return { exists: true, newer: await isBackupNewer(files, file.project, project) }
    } catch (error) {
      // To this identity the backup does not exist.
      if (isCloudForbidden(error)) return NO_BACKUP
      throw error
    }
  }

  return {
    write: (basePath, text) => {
      const older = live.current()
      return perform(basePath, async (paths, project) => {
        await write(paths, project, files.documentToWrite(text))
        live.drop(older)
      })
    },

    updateLive: (basePath, text) =>
      files.toFileResult(() => {
        if (basePath !== null) assertPath(basePath)
        if (text === null) live.drop(live.current())
        else live.take(basePath, files.documentToWrite(text))
      }),

    async writeLive() {
      const work = live.current()
      if (!work) return
      const writing = perform(work.project, async (paths, project) => {
        // Whoever asked before has written it.
        if (live.current() === work) await write(paths, project, work.document)
        live.drop(work)
      }).then(({ ok }) => ok || log.error('界面关闭后写备份失败', work.project))
      await waitAtMost(LAST_WRITE_LIMIT_MS, writing)
    },

    check: (basePath) =>
      perform(basePath, async (paths, project) => {
        const [backup = null] = await places.ownBackups(paths)
        const own = await check(backup, project)
        const others = own.newer ? null : await places.othersBackup(paths)
        if (!others || isAlive(others.signature)) return own
        return { ...(await check(others, project)), author: others.signature.author }
      }),

    read: (basePath, author) =>
      perform(basePath, async (paths, project) => {
        const others = author === undefined ? null : await places.othersBackup(paths, author)
        const backup = author === undefined ? (await places.ownBackups(paths))[0] : others
        if (!backup) throw new FileServiceError('FILE_NOT_FOUND')
        const file = await read(backup, 'autosave:read')
        if (others) await takeOver(others, paths, () => write(paths, project, file.project))
        noteOpenedContent(file.project)
        return (await textAsSent(file.project)) ?? file.content()
      }),

    clear: (basePath, author) => {
      const work = live.current()
      if (author === undefined && work?.project === basePath) live.drop(work)
      return perform(basePath, async (paths) => {
        await assertReadAllowed(paths.usual, 'autosave:clear')
        if (author === undefined) return places.clearKnown(paths)
        const others = await places.othersBackup(paths, author)
        if (others) await places.setAside(others, paths)
      })
    },
  }
}

/** As private, or as shared, as its project. The owner must be able to replace it in any case. */
async function backupMode(project: string | null): Promise<number> {
  const projectMode = project === null ? undefined : await readMode(project)
  return (projectMode ?? 0) | OWNER_ONLY
}

async function createFolder(log: FailureLog, folder: string): Promise<void> {
  await mapFailure(log, 'FILE_IO_ERROR', () => mkdir(folder, { recursive: true }))
}

/** The settings may be in the hands of another program, and the work must be safe all the same. */
function intervalFrom(settings: Pick<SettingsStore, 'get'>): number {
  try {
    return autosaveIntervalOf(settings.get(PREFERENCE_KEYS.autosaveIntervalMs))
  } catch {
    return autosaveIntervalOf(undefined)
  }
}
