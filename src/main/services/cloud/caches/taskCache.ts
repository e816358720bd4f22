import { mkdir, readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { isPositiveInteger } from '@bridge/checks/cloudPayloads'
import type { CachedTaskManifest, CachedTaskPackage } from '@bridge/cloud/contentRecords'
import type { TaskPackageManifest } from '@contract/index'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { createWorkQueues } from '@main/services/files/workQueues'
import { assertInAccountFolder } from '../storage/accountFolder'
import { cloudRootOf, userFolderOf } from '../storage/cloudFolders'
import { exists, readJsonFile, writeJsonFile } from '../storage/stateFiles'
import { assetPath, storeAssets } from './assetStore'
import { subfolderNames } from './folderListing'
import {
  assertContent,
  requireAsset,
  REVISION_FILES,
  unsignedFiles,
  type PackageAsset,
} from './packageContent'
import { clearPackage, readOwnWorkingCopy } from './packageFolder'

const SAFE_SEGMENT = /^[A-Za-z0-9_-]+$/

export interface TaskPackageInput {
  teamId: string
  userId: string
  manifest: TaskPackageManifest
  templateText: string
  datasetText: string
  assets?: readonly PackageAsset[]
}

/** A revision may be written again with other bytes: a reader must not meet it half replaced. */
const revisionTurns = createWorkQueues()

/** Every downloaded revision of every account's tasks. It never removes anything. */
export class TaskCache {
  readonly cloudRoot: string

  constructor(dataFolder: string) {
    this.cloudRoot = cloudRootOf(dataFolder)
  }

  /** A package that is refused leaves the disk untouched. */
  async writePackage(input: TaskPackageInput): Promise<CachedTaskManifest> {
    const { teamId, userId, manifest, templateText, datasetText } = input
    const folder = this.revisionPath(teamId, userId, manifest.taskId, manifest.revision)
    if (manifest.teamId !== teamId) throw new Error('任务包团队与缓存目录不一致')
    assertContent(manifest.template, templateText, '模板')
    assertContent(manifest.dataset, datasetText, '资料')
    const userRoot = userFolderOf(this.cloudRoot, teamId, userId)
    const stored = { ...manifest, ...unsignedFiles(manifest) }

    return revisionTurns.run(folder, async () => {
      await assertInAccountFolder(userRoot, folder)
      const newAssets = await assetsToStore(userRoot, input)
      await storeAssets(userRoot, newAssets)
      // A damage may lie in the way of the new files.
      if (!(await readRevision(folder).catch(() => null))) await clearPackage(folder)
      await mkdir(folder, { recursive: true })
      await writeFileAtomically(join(folder, REVISION_FILES.template), templateText)
      await writeFileAtomically(join(folder, REVISION_FILES.dataset), datasetText)
      await writeJsonFile(join(folder, REVISION_FILES.manifest), stored)
      return stored
    })
  }

  /** Null when the revision is not cached. A damaged one fails, and stays until it is rewritten. */
  async readPackage(
    teamId: string,
    userId: string,
    taskId: string,
    revision: number,
  ): Promise<CachedTaskPackage | null> {
    const folder = this.revisionPath(teamId, userId, taskId, revision)
    return revisionTurns.run(folder, async () => {
      await assertInAccountFolder(userFolderOf(this.cloudRoot, teamId, userId), folder)
      const files = await readRevision(folder)
      if (!files) return null
      const { manifest } = files
      // The folder may be a copy from that of another account.
      if (
        !isDeepStrictEqual(
          [manifest.teamId, manifest.taskId, manifest.revision],
          [teamId, taskId, revision],
        )
      )
        throw new Error('任务缓存目录与清单不一致')
      const owner = { kind: 'task', teamId, userId, taskId, revision } as const
      return { ...files, ...(await readOwnWorkingCopy(folder, owner)) }
    })
  }

  /** Whole or not: only reading one tells. */
  async revisionsOnDisk(teamId: string, userId: string, taskId: string): Promise<number[]> {
    const names = await subfolderNames(dirname(this.revisionPath(teamId, userId, taskId, 1)))
    return names.filter((name) => /^r[1-9]\d*$/.test(name)).map((name) => Number(name.slice(1)))
  }

  /** Checks every member first: no id can lead out of the account's folder. */
  revisionPath(teamId: string, userId: string, taskId: string, revision: number): string {
    assertIdentity({ teamId, userId, taskId }, revision)
    return join(userFolderOf(this.cloudRoot, teamId, userId), 'tasks', taskId, `r${revision}`)
  }
}

function assertIdentity(segments: Record<string, string>, revision: number): void {
  for (const [field, segment] of Object.entries(segments)) {
    if (!SAFE_SEGMENT.test(segment)) throw new Error(`缓存路径字段 ${field} 无效`)
  }
  if (!isPositiveInteger(revision)) throw new Error('任务修订号无效')
}

/** A file in the store counts as present, whatever it holds. */
async function assetsToStore(userRoot: string, { manifest, assets = [] }: TaskPackageInput) {
  const missing: PackageAsset[] = []
  for (const promise of manifest.assets) {
    if (await exists(assetPath(userRoot, promise.sha256))) continue
    missing.push(requireAsset(promise, assets, '任务包缺少图片资源'))
  }
  return missing
}

async function readRevision(folder: string) {
  const manifestPath = join(folder, REVISION_FILES.manifest)
  if (!(await exists(manifestPath))) return null
  const [stored, templateText, datasetText] = await Promise.all([
    readJsonFile(manifestPath),
    readFile(join(folder, REVISION_FILES.template), 'utf8'),
    readFile(join(folder, REVISION_FILES.dataset), 'utf8'),
  ])
  // It is our own file; one of another shape fails the comparisons.
  const manifest = stored as CachedTaskManifest
  assertContent(manifest.template, templateText, '模板')
  assertContent(manifest.dataset, datasetText, '资料')
  return { manifest, templateText, datasetText }
}
