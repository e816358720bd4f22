/*
 * Keeps revisions of shared templates on disk for one account, each in its own folder, and gives
 * one back only while its texts and images still match its manifest. Operations on these folders
 * share one queue per account, and a path is checked against the account's folder before it is
 * used. A write stores images first, then texts, then the manifest, whose presence marks the
 * revision complete. A read starts from that manifest, verifies the rest, and clears a damaged
 * package while sparing the working copy. Cleanup goes by the usage records that its caller passes
 * in.
 */
import { mkdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isPositiveInteger, isUuid } from '@bridge/checks/cloudPayloads'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import {
  distributionPackageManifestSchema,
  type DistributionPackageManifest,
} from '@contract/index'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { createWorkQueues } from '@main/services/files/workQueues'
import { assertInAccountFolder, isInAccountFolder } from '../storage/accountFolder'
import { cloudRootOf, userFolderOf } from '../storage/cloudFolders'
import { exists } from '../storage/stateFiles'
import { readValidAsset, storeAssets } from './assetStore'
import { folderBytes, subfolderNames } from './folderListing'
import {
  assertSharedTexts,
  requireAsset,
  REVISION_FILES,
  type ContentPromise,
  type PackageAsset,
} from './packageContent'
import { clearPackage, isComplete, isUnreadable, remove, readOwnWorkingCopy } from './packageFolder'
import { isExpired, leastRecentFirst, type SharedRevisionUsage } from './sharedRetention'
import {
  readRevision,
  writeManifest,
  writeTexts,
  type CachedSharedPackage,
} from './sharedRevisionFiles'

/** This limits the account's whole folder, though only shared revisions are removed to keep it. */
const DEFAULT_MAX_BYTES = 1024 * 1024 * 1024
/**
 * Refuses "v0" and "v03", so an accepted name and its number lead to each other: "v12" is read as
 * 12, and revisionPath builds "v12" again.
 */
const REVISION_FOLDER = /^v[1-9]\d*$/

export interface SharedPackageInput {
  manifest: DistributionPackageManifest
  templateText: string
  extraTemplateTexts?: readonly string[]
  datasetText: string
  assets?: readonly PackageAsset[]
}

interface CleanupInput {
  revisions: readonly SharedRevisionUsage[]
  /** Milliseconds since the epoch, by the service's clock. */
  now: number
  maxBytes?: number
}

/** The lists hold revision keys: the distribution id, ":v" and the number. */
interface CleanupResult {
  removed: string[]
  incompleteRemoved: string[]
  bytesBefore: number
  bytesAfter: number
}

/** A revision that is being written looks like an abandoned one: operations take turns. */
const turns = createWorkQueues()

/** The revisions of one account's shared templates, with their working copies. */
export class DistributionCache {
  /**
   * The boundary for the path checks, and the folder whose size cleanup measures. The shared root
   * below it also serves as the key of the work queue.
   */
  readonly userRoot: string
  readonly sharedRoot: string

  constructor(
    dataFolder: string,
    readonly teamId: string,
    readonly userId: string,
    private readonly maxBytes = DEFAULT_MAX_BYTES,
  ) {
    // Both ids become parts of a path, so they are checked before the roots are built from them.
    assertId(teamId, 'teamId')
    assertId(userId, 'userId')
    this.userRoot = userFolderOf(cloudRootOf(dataFolder), teamId, userId)
    this.sharedRoot = join(this.userRoot, 'shared')
  }

  /** A package that is refused leaves the disk untouched. */
  writePackage(input: SharedPackageInput): Promise<CachedDistributionManifest> {
    return this.inTurn(async () => {
      const { templateText, extraTemplateTexts = [], datasetText, assets = [] } = input
      const texts = { templateText, extraTemplateTexts, datasetText }
      // From here on the parsed manifest is used, not the object that the caller passed in.
      const manifest = distributionPackageManifestSchema.parse(input.manifest)
      if (!this.owns(manifest)) throw new Error('共享模板包身份与缓存目录不一致')
      assertSharedTexts(manifest, texts)
      const folder = this.revisionPath(manifest.distributionId, manifest.revision)
      await assertInAccountFolder(this.userRoot, folder)
      const newAssets: PackageAsset[] = []
      // An image that is already stored and valid needs no bytes from the caller. A failed read
      // counts as not stored, so the caller must then supply that image or the package is refused.
      // With three images promised and two of them stored, only the third goes to storeAssets.
      for (const promise of manifest.assets) {
        if (await readValidAsset(this.userRoot, promise).catch(() => null)) continue
        newAssets.push(requireAsset(promise, assets, '共享模板包缺少图片资源'))
      }

      // The checks are done, so writing may begin. The manifest must stay last: if the work stops
      // after the texts, the folder has no manifest, readPackage answers null, and
      // cleanupIncomplete can clear it.
      await storeAssets(this.userRoot, newAssets)
      await writeTexts(folder, texts)
      return writeManifest(folder, manifest)
    })
  }

  /** Null when the revision is not cached, or cannot be read now. A damaged one is cached no longer. */
  readPackage(distributionId: string, revision: number): Promise<CachedSharedPackage | null> {
    return this.inTurn(async () => {
      const folder = this.revisionPath(distributionId, revision)
      // Nothing is cleared on this way out, so a working copy that was kept without its package
      // survives the call.
      if (!(await this.isOwn(folder)) || !(await isComplete(folder))) return null
      try {
        const files = await readRevision(folder)
        if (await this.isSound(files.manifest, distributionId, revision)) {
          const { teamId, userId } = this
          const owner = { kind: 'shared', teamId, userId, distributionId, revision } as const
          return { ...files, ...(await readOwnWorkingCopy(folder, owner)) }
        }
      } catch (error) {
        // A refusal for the moment must not cost the cached package, so this returns before
        // clearPackage. A missing text file (ENOENT) or an error without a system code goes on to
        // it.
        if (isUnreadable(error)) return null
      }
      await clearPackage(folder)
      return null
    })
  }

  /** Null as soon as one is missing or damaged. Fails while one cannot be read. */
  async readAssets(manifest: {
    assets: readonly ContentPromise[]
  }): Promise<PackageAsset[] | null> {
    // Takes no turn of its own: isSound calls this inside readPackage's turn, and waiting there
    // for another turn would never end. The answer keeps the manifest's order.
    const assets: PackageAsset[] = []
    for (const promise of manifest.assets) {
      const asset = await readValidAsset(this.userRoot, promise)
      if (!asset) return null
      assets.push(asset)
    }
    return assets
  }

  /** Answers the working copy's path. */
  writeWorkingCopy(distributionId: string, revision: number, projectText: string): Promise<string> {
    return this.inTurn(async () => {
      const folder = this.revisionPath(distributionId, revision)
      await assertInAccountFolder(this.userRoot, folder)
      // Here the package must already be complete, a condition that keepWorkingCopy does not make.
      if (!(await isComplete(folder))) throw new Error('共享模板版本尚未完整缓存')
      const path = join(folder, REVISION_FILES.workingCopy)
      await writeFileAtomically(path, projectText)
      return path
    })
  }

  /** One that was worked in elsewhere, also when nothing else is kept of its revision. */
  keepWorkingCopy(distributionId: string, revision: number, projectText: string): Promise<void> {
    return this.inTurn(async () => {
      const folder = this.revisionPath(distributionId, revision)
      await assertInAccountFolder(this.userRoot, folder)
      // The folder may be new and then holds no manifest, so revisionsOnDisk lists the revision
      // while cachedRevisions does not.
      await mkdir(folder, { recursive: true })
      await writeFileAtomically(join(folder, REVISION_FILES.workingCopy), projectText)
    })
  }

  /** The revisions that are complete, ascending. */
  cachedRevisions(distributionId: string): Promise<number[]> {
    return this.inTurn(() => this.revisionsWhere(distributionId, isComplete))
  }

  /** Also those of which only the working copy is left. */
  revisionsOnDisk(distributionId: string): Promise<number[]> {
    return this.inTurn(() => this.revisionsWhere(distributionId, async () => true))
  }

  /** Answers the keys of the removed revisions, or the id alone when none is kept. */
  removeDistribution(distributionId: string, keepRevision?: number): Promise<string[]> {
    return this.inTurn(async () => {
      if (keepRevision !== undefined) {
        // Building this path also checks the kept number, so an invalid one fails before anything
        // is removed. With v1, v2 and v3 on disk and 2 kept, the answer holds the keys ending in
        // ":v1" and ":v3".
        const kept = this.revisionPath(distributionId, keepRevision)
        const others = await this.revisionsWhere(distributionId, async (folder) => folder !== kept)
        return Promise.all(others.map((revision) => this.removeRevision(distributionId, revision)))
      }
      const folder = this.distributionPath(distributionId)
      if (!(await exists(folder)) || !(await this.isOwn(folder))) return []
      await remove(folder)
      return [distributionId]
    })
  }

  cleanupIncomplete(): Promise<string[]> {
    return this.inTurn(() => this.removeIncomplete())
  }

  /** Removes what has expired, then the least recently opened until the folder fits its limit. */
  cleanup({ revisions, now, maxBytes = this.maxBytes }: CleanupInput): Promise<CleanupResult> {
    return this.inTurn(async () => {
      // Incomplete packages go first, so their bytes are not part of bytesBefore.
      const incompleteRemoved = await this.removeIncomplete()
      const bytesBefore = await folderBytes(this.userRoot)
      const ordered = leastRecentFirst(revisions)
      const removed: string[] = []
      // Expired revisions go whatever the folder's size, even when it is far below the limit.
      for (const usage of ordered.filter((entry) => isExpired(entry, now))) {
        removed.push(await this.removeRevision(usage.distributionId, usage.revision))
      }

      let bytesAfter = removed.length > 0 ? await folderBytes(this.userRoot) : bytesBefore
      // The latest revision is not spared here, only the one that is open. With a limit of 1000
      // bytes and 1300 in use, removing two revisions of 200 bytes each gives 1100 and then 900,
      // and the loop stops. When the candidates run out first, bytesAfter stays above the limit.
      for (const usage of ordered.filter((entry) => !entry.isCurrent && !isExpired(entry, now))) {
        if (bytesAfter <= maxBytes) break
        removed.push(await this.removeRevision(usage.distributionId, usage.revision))
        bytesAfter = await folderBytes(this.userRoot)
      }
      return { removed, incompleteRemoved, bytesBefore, bytesAfter }
    })
  }

  /** Checks both first: no id can lead out of the account's folder. */
  revisionPath(distributionId: string, revision: number): string {
    const folder = this.distributionPath(distributionId)
    if (!isPositiveInteger(revision)) throw new Error('共享模板版本号无效')
    return join(folder, `v${revision}`)
  }

  /** Tells whose working copy this is; null: none of this account. */
  revisionAt(workingCopyPath: string): { distributionId: string; revision: number } | null {
    const folder = dirname(workingCopyPath)
    const [distributionId, revision] = [
      basename(dirname(folder)),
      Number(basename(folder).slice(1)),
    ]
    if (!isUuid(distributionId) || !isPositiveInteger(revision)) return null
    // Rebuilding the path catches what the parsing above lets through: "x3" and "v03" both give 3,
    // but the rebuilt folder ends in "v3". It also ties the path to this account's shared root.
    return this.revisionPath(distributionId, revision) === folder
      ? { distributionId, revision }
      : null
  }

  private distributionPath(distributionId: string): string {
    assertId(distributionId, 'distributionId')
    return join(this.sharedRoot, distributionId)
  }

  /**
   * The queues belong to the module and the key is the path, so two instances for the same account
   * wait for each other. Work inside a turn must call the private helpers, as cleanup does with
   * removeIncomplete; a public method that takes a turn would wait for the one it runs in.
   */
  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    return turns.run(this.sharedRoot, work)
  }

  private owns({ teamId, grant }: CachedDistributionManifest): boolean {
    return teamId === this.teamId && grant.userId === this.userId
  }

  /**
   * The comparisons come first, so images are read only when the manifest belongs to this account
   * and this folder. An image that cannot be read throws, and readPackage's catch decides what
   * that means.
   */
  private async isSound(manifest: CachedDistributionManifest, id: string, revision: number) {
    const isInPlace = manifest.distributionId === id && manifest.revision === revision
    return this.owns(manifest) && isInPlace && (await this.readAssets(manifest)) !== null
  }

  private async removeIncomplete(): Promise<string[]> {
    const keys: string[] = []
    // Other folder names are skipped, because distributionPath throws on an id that is not a UUID
    // and would end the whole cleanup.
    for (const id of (await subfolderNames(this.sharedRoot)).filter(isUuid)) {
      const incomplete = await this.revisionsWhere(id, async (path) => !(await isComplete(path)))
      for (const revision of incomplete) {
        const folder = this.revisionPath(id, revision)
        await clearPackage(folder)
        // clearPackage leaves the folder standing when a working copy is in it, so only revisions
        // that are wholly gone are reported.
        if (!(await exists(folder))) keys.push(keyOf(id, revision))
      }
    }
    return keys
  }

  private async revisionsWhere(
    distributionId: string,
    holds: (folder: string) => Promise<boolean>,
  ) {
    const parent = this.distributionPath(distributionId)
    if (!(await this.isOwn(parent))) return []
    const revisions: number[] = []
    for (const name of await subfolderNames(parent)) {
      if (REVISION_FOLDER.test(name) && (await holds(join(parent, name)))) {
        revisions.push(Number(name.slice(1)))
      }
    }
    // Sorted as numbers, so 2 comes before 10 whatever order the disk lists them in.
    return revisions.toSorted((a, b) => a - b)
  }

  /** Removes the revision with its working copy. */
  private async removeRevision(distributionId: string, revision: number): Promise<string> {
    const folder = this.revisionPath(distributionId, revision)
    // A folder that fails the account check is left alone, and the key is answered all the same.
    if (await this.isOwn(folder)) await remove(folder)
    return keyOf(distributionId, revision)
  }

  private isOwn(folder: string): Promise<boolean> {
    return isInAccountFolder(this.userRoot, folder)
  }
}

function keyOf(distributionId: string, revision: number): string {
  return `${distributionId}:v${revision}`
}

function assertId(id: string, field: string): void {
  if (!isUuid(id)) throw new Error(`共享模板缓存的 ${field} 无效`)
}
