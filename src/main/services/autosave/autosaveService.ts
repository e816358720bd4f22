import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { BackupState, FileResult } from '@bridge/records'
import { isCloudForbidden, type Guards } from '../cloud/fileGuards'
import { readMode } from '../files/atomicWrite'
import { mapFailure, type FailureLog } from '../files/fileErrors'
import type { FileService } from '../files/fileService'
import { outwaitHolder } from '../files/heldFiles'
import { assertPath } from '../files/paths'
import { createWorkQueues } from '../files/workQueues'
import { waitAtMost } from '../waitAtMost'
import { backupPath } from './backupPath'
import { takeFromCommonPlace } from './commonBackup'
import { isBackupNewer } from './isBackupNewer'
import { createLiveBackup } from './liveBackup'

interface AutosaveDependencies {
  files: FileService
  log: FailureLog
  /** Answers the data folder. */
  folder: () => string
  guards: Guards
}

/** Takes the path of the open project, or null for one that was never saved. */
export interface AutosaveService {
  write: (basePath: unknown, text: unknown) => Promise<FileResult<void>>
  /** Nothing reaches the disk, unless the page ends before it writes or clears its backup. */
  updateLive: (basePath: unknown, text: unknown) => Promise<FileResult<void>>
  /** The page has ended. */
  writeLive: () => Promise<void>
  check: (basePath: unknown) => Promise<FileResult<BackupState>>
  read: (basePath: unknown) => Promise<FileResult<string>>
  clear: (basePath: unknown) => Promise<FileResult<void>>
}

/** The program ends behind it, and a folder on the network may never answer. */
const LAST_WRITE_LIMIT_MS = 10_000
const OWNER_ONLY = 0o600
const NO_BACKUP: BackupState = { exists: false, newer: false }

export function createAutosaveService(dependencies: AutosaveDependencies): AutosaveService {
  const { files, log, folder, guards } = dependencies
  const queues = createWorkQueues()
  const live = createLiveBackup()

  /** All work on one backup runs in the order it arrived: a clear removes what was written before. */
  function perform<T>(
    basePath: unknown,
    operation: (backup: string, project: string | null) => Promise<T>,
  ): Promise<FileResult<T>> {
    return files.toFileResult(async () => {
      if (basePath !== null) assertPath(basePath)
      const backup = await backupPath(basePath, folder(), guards)
      return queues.run(backup, () => operation(backup, basePath))
    })
  }

  async function write(backup: string, project: string | null, document: unknown) {
    await guards.assertWriteAllowed(backup, document)
    if (project === null) await createFolder(log, dirname(backup))
    await files.write(backup, document, await backupMode(project))
  }

  async function check(backup: string, project: string | null): Promise<BackupState> {
    await guards.assertReadAllowed(backup, 'autosave:check')
    if (project !== null) {
      await guards.assertReadAllowed(project, 'autosave:check')
      if (!(await files.exists(backup))) {
        await takeFromCommonPlace(log, project, backup, folder())
      }
    }
    if (!(await files.exists(backup))) return NO_BACKUP
    const file = await files.read(backup)
    await guards.assertContentAllowed(file.project, 'autosave:check')
    return { exists: true, newer: await isBackupNewer(files, file.project, project) }
  }

  return {
    write: (basePath, text) => {
      const older = live.current()
      return perform(basePath, async (backup, project) => {
        await write(backup, project, files.documentToWrite(text))
        live.drop(older)
      })
    },

    updateLive: (basePath, text) =>
      files.toFileResult(() => {
        if (basePath !== null) assertPath(basePath)
        live.take(basePath, files.documentToWrite(text))
      }),

    async writeLive() {
      const work = live.current()
      if (!work) return
      const writing = perform(work.project, async (backup, project) => {
        // Whoever asked before has written it.
        if (live.current() === work) await write(backup, project, work.document)
        live.drop(work)
      }).then(({ ok }) => ok || log.error('界面关闭后写备份失败', work.project))
      await waitAtMost(LAST_WRITE_LIMIT_MS, writing)
    },

    check: (basePath) =>
      perform(basePath, async (backup, project) => {
        try {
          return await check(backup, project)
        } catch (error) {
          // To this identity the backup does not exist.
          if (isCloudForbidden(error)) return NO_BACKUP
          throw error
        }
      }),

    read: (basePath) =>
      perform(basePath, async (backup) => {
        await guards.assertReadAllowed(backup, 'autosave:read')
        const file = await files.read(backup)
        await guards.assertContentAllowed(file.project, 'autosave:read')
        guards.noteOpenedContent(file.project)
        return (await guards.textAsSent(file.project)) ?? file.content
      }),

    clear: (basePath) => {
      const work = live.current()
      if (work?.project === basePath) live.drop(work)
      return perform(basePath, async (backup) => {
        await guards.assertReadAllowed(backup, 'autosave:clear')
        const remove = () => outwaitHolder(() => rm(backup, { force: true }))
        await mapFailure(log, 'FILE_IO_ERROR', remove)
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
