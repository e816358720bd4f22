import { FileServiceError } from '../files/fileErrors'
import { contentVerdict, isCloudPath, pathVerdict, type Verdict } from './cloudPaths'
import { approveCopy, approvePlace, hasPlaceToChoose } from './guards/localFiles'
import {
  isSharedDesktopMode,
  printerWritable,
  printerWritableOutsideCache,
} from './guards/printerPlaces'
import { forbid, forbidCloud } from './guards/refusals'
import { assertWorkingCopyContent } from './guards/sharedCopyCheck'
import { currentFacts, currentPolicy, derivePrinterPolicy } from './printerPolicy'

/** Every guard returns when the action may go on and throws a file-service error otherwise. */

/** The action names the refused request in the log. */
export async function assertReadAllowed(path: string, action = 'read'): Promise<void> {
  requireAllowed(await pathVerdict(await currentFacts(), path), action)
}

export async function assertContentAllowed(project: unknown, action = 'content'): Promise<void> {
  const options = { teamDesktopShared: isSharedDesktopMode() }
  requireAllowed(contentVerdict(await currentFacts(), project, options), action)
}

/** A dialog that was cancelled has no target. */
export async function assertTargetAllowed(path: string | null, action: string): Promise<void> {
  if (path !== null) await assertReadAllowed(path, action)
}

/** A desktop file of a colleague may be read, but is written under one's own name only. */
export async function assertWriteAllowed(path: string, project: unknown): Promise<void> {
  const action = 'file:write'
  const facts = await currentFacts()
  const isPlaceAllowed =
    !derivePrinterPolicy(facts).isPrinterMode ||
    printerWritable(facts.userCacheRoot, path) ||
    (await printerWritableOutsideCache(facts, path, project))
  if (!isPlaceAllowed) forbid(action)
  requireAllowed(await pathVerdict(facts, path), action)
  requireAllowed(contentVerdict(facts, project), action)
  await assertWorkingCopyContent(facts, path, project, action)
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
  const { isPrinterMode, canExport, content } = await currentPolicy()
  if (!isPrinterMode || (isSharedDesktopMode() && canExport)) return
  if (content || !(await hasPlaceToChoose())) forbid('saveAs')
}

/** A shortcut points to a template that only an account can open. */
export async function assertSharedLinkPathAllowed(path: string): Promise<void> {
  const { identity, cloudRoot } = await currentFacts()
  if (identity !== 'account' || (await isCloudPath(cloudRoot, path)))
    forbidCloud('file:writeSharedLink')
}

/** Remembers where a print operator may save; nobody else needs an approval. */
export async function approveSaveAsTarget(path: string | null): Promise<void> {
  if (path === null) return
  const { isPrinterMode, canExport } = await currentPolicy()
  if (!isPrinterMode) return
  await approvePlace(path)
  if (isSharedDesktopMode() && canExport) await approveCopy(path)
}

/** Where an account keeps the backup of an untitled project; null: in the data folder. */
export async function untitledBackupRoot(): Promise<string | null> {
  return (await currentFacts()).userCacheRoot
}

export async function withoutCloudPaths(paths: readonly string[]): Promise<string[]> {
  const { cloudRoot } = await currentFacts()
  const isCloud = await Promise.all(paths.map((path) => isCloudPath(cloudRoot, path)))
  return paths.filter((_, index) => !isCloud[index])
}

export function isCloudForbidden(error: unknown): boolean {
  return error instanceof FileServiceError && error.code === 'CLOUD_CONTENT_FORBIDDEN'
}

function requireAllowed(verdict: Verdict, action: string): void {
  if (verdict === 'forbidden') forbidCloud(action)
}
