import { FileServiceError } from '../files/fileErrors'
import type { LogService } from '../log/logService'
import { contentVerdict, isCloudPath, pathVerdict, type Verdict } from './cloudPaths'
import { currentFacts, currentPolicy } from './printerPolicy'

/** Every guard returns when the action may go on and throws a file-service error otherwise. */

let log: Pick<LogService, 'warn'> | null = null

/** Refusals are written there from then on. */
export function setGuardLog(target: Pick<LogService, 'warn'> | null): void {
  log = target
}

/** The action names the refused request in the log. */
export async function assertReadAllowed(path: string, action = 'read'): Promise<void> {
  requireAllowed(await pathVerdict(await currentFacts(), path), action)
}

export async function assertContentAllowed(projectText: string, action = 'content'): Promise<void> {
  requireAllowed(contentVerdict(await currentFacts(), projectText), action)
}

/** A dialog that was cancelled has no target. */
export async function assertTargetAllowed(path: string | null, action: string): Promise<void> {
  if (path !== null) await assertReadAllowed(path, action)
}

export async function assertWriteAllowed(path: string, projectText?: string): Promise<void> {
  await assertReadAllowed(path, 'file:write')
  if (projectText !== undefined) await assertContentAllowed(projectText, 'file:write')
}

export async function assertExportAllowed(): Promise<void> {
  const { canExport } = await currentPolicy()
  if (!canExport) forbid('export')
}

export async function assertTemplateWriteAllowed(): Promise<void> {
  const { isPrinterMode } = await currentPolicy()
  if (isPrinterMode) forbid('template')
}

export async function assertSaveAsAllowed(): Promise<void> {
  const { isPrinterMode } = await currentPolicy()
  if (isPrinterMode) forbid('saveAs')
}

/** A shortcut points to a template that only an account can open. */
export async function assertSharedLinkPathAllowed(path: string): Promise<void> {
  const { identity, cloudRoot } = await currentFacts()
  const isAllowed = identity === 'account' && !(await isCloudPath(cloudRoot, path))
  requireAllowed(isAllowed ? 'allowed' : 'forbidden', 'file:writeSharedLink')
}

/** Remembers where a print operator may save; nobody else needs an approval. */
export const approveSaveAsTarget: (path: string | null) => Promise<void> = async () => {}

/** Where an account keeps the backup of an untitled project; null: in the data folder. */
export const untitledBackupRoot: () => Promise<string | null> = async () => null

export async function withoutCloudPaths(paths: readonly string[]): Promise<string[]> {
  const { cloudRoot } = await currentFacts()
  const isCloud = await Promise.all(paths.map((path) => isCloudPath(cloudRoot, path)))
  return paths.filter((_, index) => !isCloud[index])
}

export function isCloudForbidden(error: unknown): boolean {
  return error instanceof FileServiceError && error.code === 'CLOUD_CONTENT_FORBIDDEN'
}

function requireAllowed(verdict: Verdict, action: string): void {
  if (verdict === 'allowed') return
  log?.warn('当前身份不能读写这份云端资料', { action })
  throw new FileServiceError('CLOUD_CONTENT_FORBIDDEN')
}

function forbid(action: string): never {
  log?.warn('打印员模式拒绝了文件写出', { action })
  throw new FileServiceError('NO_PERMISSION')
}
