import { join } from 'node:path'
import type { DesktopShell } from '@shell/desktopShell'
import { FileServiceError } from '../files/fileErrors'
import type { LogService } from '../log/logService'
import { contentVerdict, isCloudPath, pathVerdict, type Verdict } from './guards/verdicts'
import { createLocalFiles, parseLocalFiles } from './guards/localFiles'
import { printerWritable, printerWritableOutsideCache } from './guards/printerPlaces'
import { isWorkingCopyAsSent } from './guards/sharedCopyCheck'
import { createCurrentPolicy, derivePrinterPolicy, type GuardedCloud } from './printerPolicy'
import { cloudRootOf } from './storage/cloudFolders'
import { SecureFile } from './storage/secureFile'

interface GuardServices {
  /** Every guard waits for it: before it is known who works here, nothing is allowed. */
  cloud: () => Promise<GuardedCloud>
  log: Pick<LogService, 'warn' | 'error'>
  secrets: DesktopShell['secrets']
  dataFolder: string
  /** The ending of projects in a product that puts shared templates on the desktop, else null. */
  desktopExtension: string | null
}

export type Guards = ReturnType<typeof createGuards>

/** Every guard returns when the action may go on and throws a file-service error otherwise. */
export function createGuards({ cloud, log, secrets, dataFolder, desktopExtension }: GuardServices) {
  const policy = createCurrentPolicy(cloud, log)
  const { currentFacts, currentPolicy } = policy
  const localFilesPath = join(cloudRootOf(dataFolder), 'local-files.bin')
  const localFiles = createLocalFiles(
    new SecureFile(localFilesPath, secrets, parseLocalFiles, log),
    async () => (await currentPolicy()).isPrinterMode,
    log,
  )

  /** What printer mode does not allow. The action names the refused request in the log. */
  function forbid(action: string): never {
    log.warn('打印员模式拒绝了文件写出', { action })
    throw new FileServiceError('NO_PERMISSION')
  }

  /** What belongs to another identity. */
  function forbidCloud(action: string): never {
    log.warn('当前身份不能读写这份云端资料', { action })
    throw new FileServiceError('CLOUD_CONTENT_FORBIDDEN')
  }

  function requireAllowed(verdict: Verdict, action: string): void {
    if (verdict === 'forbidden') forbidCloud(action)
  }

  async function assertReadAllowed(path: string, action: string): Promise<void> {
    requireAllowed(await pathVerdict(await currentFacts(), path), action)
  }

  return {
    ...policy,
    localFiles,
    desktopExtension,
    assertReadAllowed,

    async assertContentAllowed(project: unknown, action: string): Promise<void> {
      const options = { teamDesktopShared: desktopExtension !== null }
      requireAllowed(contentVerdict(await currentFacts(), project, options), action)
    },

    /** A dialog that was cancelled has no target. */
    async assertTargetAllowed(path: string | null, action: string): Promise<void> {
      if (path !== null) await assertReadAllowed(path, action)
    },

    /** A desktop file of a colleague may be read, but is written under one's own name only. */
    async assertWriteAllowed(path: string, project: unknown): Promise<void> {
      const action = 'file:write'
      const facts = await currentFacts()
      const isPlaceAllowed =
        !derivePrinterPolicy(facts).isPrinterMode ||
        printerWritable(facts.userCacheRoot, path) ||
        (await printerWritableOutsideCache(localFiles, desktopExtension, facts, path, project))
      if (!isPlaceAllowed) forbid(action)
      requireAllowed(await pathVerdict(facts, path), action)
      requireAllowed(contentVerdict(facts, project), action)
      if (!(await isWorkingCopyAsSent(cloud, facts, path, project))) forbid(action)
    },

    async assertExportAllowed(): Promise<void> {
      const { canExport } = await currentPolicy()
      if (!canExport) forbid('export')
    },

    async assertTemplateWriteAllowed(): Promise<void> {
      const { isPrinterMode } = await currentPolicy()
      if (isPrinterMode) forbid('template')
    },

    async assertSaveAsAllowed(): Promise<void> {
      const { isPrinterMode, canExport, content } = await currentPolicy()
      if (!isPrinterMode || (desktopExtension !== null && canExport)) return
      if (content || !(await localFiles.hasPlaceToChoose())) forbid('saveAs')
    },

    /** A shortcut points to a template that only an account can open. */
    async assertSharedLinkPathAllowed(path: string): Promise<void> {
      const { identity, cloudRoot } = await currentFacts()
      if (identity !== 'account' || (await isCloudPath(cloudRoot, path)))
        forbidCloud('file:writeSharedLink')
    },

    /** Remembers where a print operator may save; nobody else needs an approval. */
    async approveSaveAsTarget(path: string | null): Promise<void> {
      if (path === null) return
      const { isPrinterMode, canExport } = await currentPolicy()
      if (!isPrinterMode) return
      await localFiles.approvePlace(path)
      if (desktopExtension !== null && canExport) await localFiles.approveCopy(path)
    },

    /** Where an account keeps the backup of an untitled project; null: in the data folder. */
    untitledBackupRoot: async () => (await currentFacts()).userCacheRoot,

    async withoutCloudPaths(paths: readonly string[]): Promise<string[]> {
      const { cloudRoot } = await currentFacts()
      const isCloud = await Promise.all(paths.map((path) => isCloudPath(cloudRoot, path)))
      return paths.filter((_, index) => !isCloud[index])
    },
  }
}

export function isCloudForbidden(error: unknown): boolean {
  return error instanceof FileServiceError && error.code === 'CLOUD_CONTENT_FORBIDDEN'
}
