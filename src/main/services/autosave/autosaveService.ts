import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { BackupState, FileResult } from '@bridge/records'
import {
  assertContentAllowed,
  assertReadAllowed,
  assertWriteAllowed,
  isCloudForbidden,
} from '../cloud/fileGuards'
import { noteOpenedContent, textAsSent } from '../cloud/printerPolicy'
import { readMode } from '../files/atomicWrite'
import { mapFailure, type FailureLog } from '../files/fileErrors'
import type { FileService } from '../files/fileService'
import { outwaitHolder } from '../files/heldFiles'
import { assertPath } from '../files/paths'
import { createWorkQueues } from '../files/workQueues'
import { isAlive, ownerOf, readSignature, signed, unsigned } from './backupOwner'
import { backupPath, secondBackupPath } from './backupPath'
import { isBackupNewer } from './isBackupNewer'

interface AutosaveDependencies {
  files: FileService
  log: FailureLog
  /** Answers the data folder. */
  folder: () => string
}

/** Takes the path of the open project, or null for one that was never saved. */
export interface AutosaveService {
  write: (basePath: unknown, text: unknown) => Promise<FileResult<void>>
  check: (basePath: unknown) => Promise<FileResult<BackupState>>
  read: (basePath: unknown) => Promise<FileResult<string>>
  clear: (basePath: unknown) => Promise<FileResult<void>>
}

const OWNER_ONLY = 0o600
const NO_BACKUP: BackupState = { exists: false, newer: false }

export function createAutosaveService(dependencies: AutosaveDependencies): AutosaveService {
  const { files, log, folder } = dependencies
  const queues = createWorkQueues()
  /** When the backups of other programs were written that this one has offered its user. */
  const offered = new Set<number>()

  /** All work on one backup runs in the order it arrived: a clear removes what was written before. */
  function perform<T>(
    basePath: unknown,
    operation: (backup: string, project: string | null) => Promise<T>,
    { mayOffer = false } = {},
  ): Promise<FileResult<T>> {
    return files.toFileResult(async () => {
      if (basePath !== null) assertPath(basePath)
      const usual = await backupPath(basePath, folder)
      return queues.run(usual, async () => {
        const backup = basePath === null ? usual : await ownPlace(basePath, usual, mayOffer)
        return operation(backup, basePath)
      })
    })
  }

  /**
   * Computers that share a folder have the same project open. What another one has backed up is the
   * unsaved work of its user: neither to be offered here while that program runs, nor to be lost.
   */
  async function ownPlace(project: string, usual: string, mayOffer: boolean): Promise<string> {
    const owner = ownerOf(folder())
    const second = secondBackupPath(project, owner)
    if (await files.exists(second)) return second
    const signature = await mapFailure(log, 'FILE_IO_ERROR', () => readSignature(usual))
    if (!signature || signature.owner === owner) return usual
    if (mayOffer && !isAlive(signature)) offered.add(signature.writtenAtMs)
    return offered.has(signature.writtenAtMs) ? usual : second
  }

  return {
    write: (basePath, text) =>
      perform(basePath, async (backup, project) => {
        const document = files.documentToWrite(text)
        await assertWriteAllowed(backup, document)
        if (project === null) await createFolder(log, dirname(backup))
        const written = project === null ? document : signed(document, ownerOf(folder()))
        await files.write(backup, written, await backupMode(project))
      }),

    check: (basePath) =>
      perform(
        basePath,
        async (backup, project) => {
          try {
            return await checkBackup(files, backup, project)
          } catch (error) {
            // To this identity the backup does not exist.
            if (isCloudForbidden(error)) return NO_BACKUP
            throw error
          }
        },
        { mayOffer: true },
      ),

    read: (basePath) =>
      perform(basePath, async (backup) => {
        await assertReadAllowed(backup, 'autosave:read')
        const file = unsigned(await files.read(backup))
        await assertContentAllowed(file.project, 'autosave:read')
        noteOpenedContent(file.project)
        return (await textAsSent(file.project)) ?? file.content
      }),

    clear: (basePath) =>
      perform(basePath, async (backup) => {
        await assertReadAllowed(backup, 'autosave:clear')
        await mapFailure(log, 'FILE_IO_ERROR', () =>
          outwaitHolder(() => rm(backup, { force: true })),
        )
      }),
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

async function checkBackup(
  files: FileService,
  backup: string,
  project: string | null,
): Promise<BackupState> {
  await assertReadAllowed(backup, 'autosave:check')
  if (project !== null) await assertReadAllowed(project, 'autosave:check')
  if (!(await files.exists(backup))) return NO_BACKUP
  const file = await files.read(backup)
  await assertContentAllowed(file.project, 'autosave:check')
  return { exists: true, newer: await isBackupNewer(files, file.project, project) }
}
