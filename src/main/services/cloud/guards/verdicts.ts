import { stat } from 'node:fs/promises'
import { dirname, relative, sep } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import type { DistributionStatus, PermissionCode, RecipientLimits, UserRole } from '@contract/index'
import { isBelowMarker } from './cloudRootMarker'
import { normalizeInputPath, realPathOf, within } from './pathForms'

/** Whose work the guards are judging. */
export interface PrinterFacts {
  identity: 'none' | 'local' | 'account'
  /** Null without an account, and for one whose session is not loaded. */
  roleFacts: {
    role: UserRole
    printPoint: { allowQtyEdit: boolean; allowExport: boolean } | null
  } | null
  /** The account's own folder below the cloud root. */
  userCacheRoot: string | null
  /** Everything the cloud keeps on this computer lies below it. */
  cloudRoot: string | null
  permissions?: { version: number; codes: readonly PermissionCode[] } | null
  content?: CloudContentState | null
}

/** What the last sync says of a task or a shared template. */
export type CloudContentState = { revision: number; removed: boolean } & (
  | { kind: 'task'; taskId: string; revoked: boolean }
  | {
      kind: 'shared'
      distributionId: string
      status: DistributionStatus
      limits: RecipientLimits
    }
)

export type Verdict = 'allowed' | 'forbidden'

/** A path that cannot be placed counts as one. So does a path in a copy of the cloud folder. */
export async function isCloudPath(cloudRoot: string | null, rawPath: string): Promise<boolean> {
  if (cloudRoot === null) return false
  const realRoot = await realPathOf(cloudRoot)
  if (realRoot === null || !(await isFolder(realRoot))) return false
  const place = await placeOf(rawPath)
  if (!place) return true
  const { path, real } = place
  if ([path, real].some((form) => liesIn([cloudRoot, realRoot], form, { inclusive: true })))
    return true
  return isBelowMarker(realRoot, (await isFolder(real)) ? real : dirname(real))
}

/** Of the cloud folder an identity may touch only what lies inside its own account's. */
export async function pathVerdict(facts: PrinterFacts, rawPath: string): Promise<Verdict> {
  const { identity, cloudRoot, userCacheRoot } = facts
  if (!(await isCloudPath(cloudRoot, rawPath))) return 'allowed'
  if (identity !== 'account' || userCacheRoot === null || cloudRoot === null) return 'forbidden'
  const place = await placeOf(rawPath)
  const ownRoots = await formsOf(userCacheRoot)
  if (!place || !liesIn(ownRoots, place.real, { inclusive: false })) return 'forbidden'
  // A link in the folder of another account may lead into our own.
  const isForeignLink =
    liesIn(await formsOf(cloudRoot), place.path, { inclusive: true }) &&
    !liesIn(ownRoots, place.path, { inclusive: false })
  return isForeignLink ? 'forbidden' : 'allowed'
}

export function ownerOf({ cloudRoot, userCacheRoot }: PrinterFacts) {
  if (cloudRoot === null || userCacheRoot === null) return null
  const [teamId, userId, ...deeper] = relative(cloudRoot, userCacheRoot).split(sep)
  return teamId && userId && deeper.length === 0 ? { teamId, userId } : null
}

/**
 * A task or a shared template belongs to an account, wherever its file was copied to. With
 * `teamDesktopShared` a template that was received onto the desktop belongs to the whole team.
 */
export function contentVerdict(
  facts: PrinterFacts,
  project: unknown,
  { teamDesktopShared = false } = {},
): Verdict {
  if (!isRecord(project) || !isRecord(project.cloud)) return 'allowed'
  const { kind, teamId, userId } = project.cloud
  if (kind !== 'task' && kind !== 'shared') return 'allowed'
  const owner = facts.identity === 'account' ? ownerOf(facts) : null
  if (!owner || teamId !== owner.teamId) return 'forbidden'
  const isOfTeam = teamDesktopShared && kind === 'shared' && project.receivedSharedDesktop === true
  return isOfTeam || userId === owner.userId ? 'allowed' : 'forbidden'
}

async function placeOf(rawPath: string): Promise<{ path: string; real: string } | null> {
  const path = normalizeInputPath(rawPath)
  const real = path && (await realPathOf(path))
  return path && real ? { path, real } : null
}

async function formsOf(folder: string): Promise<string[]> {
  return [folder, (await realPathOf(folder)) ?? folder]
}

function liesIn(roots: string[], path: string, options: { inclusive: boolean }): boolean {
  return roots.some((root) => within(root, path, options))
}

function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (entry) => entry.isDirectory(),
    () => false,
  )
}
