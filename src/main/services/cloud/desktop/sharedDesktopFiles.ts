import { lstat, open, rm, type FileHandle } from 'node:fs/promises'
import { join } from 'node:path'
import type { OpenedSharedTemplate } from '@bridge/cloud/contentRecords'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { systemCodeOf } from '@main/services/files/fileErrors'
import { isRegularFile, presentOrNull } from '@main/services/files/paths'
import { DistributionCache } from '../caches/distributionCache'
import { readTextIfPresent } from '../storage/stateFiles'
import {
  cachedTextOf,
  desktopName,
  desktopTextOf,
  rebindDesktopShared,
  type SharedDesktopOwner,
} from './desktopProject'
import {
  DesktopReceipts,
  type SharedDesktopPlaces,
  type SharedDesktopReceipt,
} from './desktopReceipts'

export interface DesktopFile extends SharedDesktopReceipt {
  /** Under the name of whoever asked. */
  text: string
}

export interface Recipient {
  owner: SharedDesktopOwner
  /** False once the identity has changed. */
  stillCurrent: () => Promise<boolean>
}

/** Shared templates as project files on the desktop, one for each team and distribution. */
export class SharedDesktopFiles {
  readonly receipts: DesktopReceipts
  readonly #places: SharedDesktopPlaces
  readonly #active = new Set<string>()

  constructor(places: SharedDesktopPlaces) {
    this.#places = places
    this.receipts = new DesktopReceipts(places)
  }

  /** Null also for a file that was deleted, moved away or replaced by something else. */
  async locate(owner: SharedDesktopOwner, distributionId: string): Promise<DesktopFile | null> {
    const receipt = await this.receipts.receipt(owner, distributionId)
    return receipt && this.#inspect(owner, distributionId, receipt.path)
  }

  /** Never writes over another file. */
  create(recipient: Recipient, opened: OpenedSharedTemplate): Promise<DesktopFile> {
    const { owner, stillCurrent } = recipient
    const { name, distributionId, revision } = opened.manifest
    return this.#withLock(owner, distributionId, async () => {
      const text = await contentOf(recipient, opened)
      const { path, handle } = await this.#openNew(name)
      const { ino } = await handle.stat()
      try {
        try {
          if (!(await stillCurrent())) throw new Error('共享工程接收账号已切换')
          await handle.writeFile(text)
          await handle.sync()
        } finally {
          await handle.close()
        }
        await this.receipts.remember(owner, distributionId, { path, revision })
        return { path, text, revision }
      } catch (error) {
        await removeIfStill(path, ino).catch(() => {})
        throw error
      }
    })
  }

  /** The whole file. What was done in it stays in the cache, as the copy of its own revision. */
  replace(recipient: Recipient, path: string, opened: OpenedSharedTemplate): Promise<DesktopFile> {
    const { owner, stillCurrent } = recipient
    const { distributionId, revision } = opened.manifest
    const inspect = () => this.#inspect(owner, distributionId, path)
    return this.#withLock(owner, distributionId, async () => {
      const before = await inspect()
      if (!before) throw new Error('桌面共享工程已移动或被换成别的文件，请重新接收')
      const text = await contentOf(recipient, opened)
      const cache = new DistributionCache(this.#places.dataFolder, owner.teamId, owner.userId)
      await cache.keepWorkingCopy(distributionId, before.revision, cachedTextOf(before.text))
      const isOurs = async () => (await stillCurrent()) && (await inspect()) !== null
      await writeFileAtomically(path, text, isOurs)
      await this.receipts.remember(owner, distributionId, { path, revision })
      return { path, text, revision }
    })
  }

  async #inspect(
    owner: SharedDesktopOwner,
    distributionId: string,
    path: string,
  ): Promise<DesktopFile | null> {
    if (!(await presentOrNull(isRegularFile(path)))) return null
    const stored = await readTextIfPresent(path)
    const project = stored === null ? null : rebindDesktopShared(stored, owner, distributionId)
    return project && { path, ...project }
  }

  async #openNew(templateName: string): Promise<{ path: string; handle: FileHandle }> {
    const { desktop, extension } = this.#places
    for (let number = 1; ; number++) {
      const path = join(desktop(), desktopName(templateName, extension, number))
      try {
        return { path, handle: await open(path, 'wx') }
      } catch (error) {
        if (systemCodeOf(error) !== 'EEXIST') throw error
      }
    }
  }

  /** A second operation fails at once, whichever account of the team starts it. */
  async #withLock<T>(
    owner: SharedDesktopOwner,
    distributionId: string,
    work: () => Promise<T>,
  ): Promise<T> {
    const key = this.receipts.receiptPath(owner, distributionId)
    if (this.#active.has(key)) throw new Error('正在保存共享工程')
    this.#active.add(key)
    return work().finally(() => this.#active.delete(key))
  }
}

async function contentOf(
  { owner, stillCurrent }: Recipient,
  opened: OpenedSharedTemplate,
): Promise<string> {
  const text = desktopTextOf(opened, owner)
  if (text === null || !(await stillCurrent())) throw new Error('共享工程已不可接收')
  return text
}

/** Somebody may have put another file under the name since. */
async function removeIfStill(path: string, inode: number): Promise<void> {
  const entry = await lstat(path)
  if (entry.isFile() && entry.ino === inode) await rm(path)
}
