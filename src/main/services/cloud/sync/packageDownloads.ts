import { sha256Of } from '@main/services/files/digest'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'
import { noteSharedCached, noteTaskCached } from './syncFile'
import type { SyncEngineOptions } from './syncOptions'

const PACKAGE_ATTEMPTS = 3

interface SignedFile {
  url: string
  sha256: string
  size: number
}

interface PackageFiles {
  template: SignedFile
  dataset: SignedFile
  assets: SignedFile[]
  extraTemplates?: SignedFile[]
}

/** Brings packages into the caches. A sync and an opening that want the same one share the work. */
export class PackageDownloads {
  readonly #options: SyncEngineOptions
  readonly #running = new Map<string, Promise<void>>()

  constructor(options: SyncEngineOptions) {
    this.#options = options
  }

  ensureCached(taskId: string, revision: number): Promise<void> {
    return this.#share(`${taskId}:r${revision}`, () => this.#downloadRevision(taskId, revision))
  }

  ensureSharedCached(distributionId: string, revision: number): Promise<void> {
    return this.#share(`${distributionId}:v${revision}`, () =>
      this.#downloadSharedRevision(distributionId, revision),
    )
  }

  /** The current revision of every active task. What fails is left to the next sync. */
  async downloadMissingRevisions(isStopped: () => boolean): Promise<void> {
    const { files, log } = this.#options
    const { tasks, local } = await files.store.snapshot()
    for (const { id, status, revision } of tasks) {
      if (isStopped()) return
      if (status !== 'active' || local[id]?.cachedRevisions.includes(revision)) continue
      await this.ensureCached(id, revision).catch((error: unknown) => {
        log.warn('任务包下载失败，下次同步再试', { taskId: id, revision, code: errorCodeOf(error) })
      })
    }
  }

  async downloadMissingShared(isStopped: () => boolean): Promise<void> {
    const { files, log } = this.#options
    const { distributions } = await files.store.snapshot()
    for (const { id, status, revision } of distributions) {
      if (isStopped()) return
      if (status !== 'active') continue
      try {
        const cached = await files.sharedCache.cachedRevisions(id)
        if (!cached.includes(revision)) await this.ensureSharedCached(id, revision)
      } catch (error) {
        log.warn('共享模板包下载失败，下次同步再试', {
          distributionId: id,
          revision,
          code: errorCodeOf(error),
        })
      }
    }
  }

  #share(key: string, attempt: () => Promise<boolean>): Promise<void> {
    const download =
      this.#running.get(key) ?? untilIntact(attempt).finally(() => this.#running.delete(key))
    this.#running.set(key, download)
    return download
  }

  /** Each attempt asks for the manifest anew: its addresses expire. */
  async #downloadRevision(taskId: string, revision: number): Promise<boolean> {
    const { teamId, userId, transport, files } = this.#options
    const manifest = await transport.taskPackage(taskId, revision)
    if (
      manifest.taskId !== taskId ||
      manifest.revision !== revision ||
      manifest.teamId !== teamId
    ) {
      throw new CloudRequestError('INTERNAL_ERROR', '任务包清单与请求不一致')
    }
    const content = await this.#fetchFiles(manifest, { taskId, revision })
    if (!content) return false
    await files.taskCache.writePackage({ teamId, userId, manifest, ...content })
    await files.store.update((file) => noteTaskCached(file, taskId, revision))
    return true
  }

  async #downloadSharedRevision(distributionId: string, revision: number): Promise<boolean> {
    const { teamId, userId, transport, files, log } = this.#options
    const manifest = await transport.distributionPackage(distributionId, revision)
    const isAskedFor = manifest.distributionId === distributionId && manifest.revision === revision
    if (!isAskedFor || manifest.teamId !== teamId || manifest.grant.userId !== userId) {
      throw new CloudRequestError('INTERNAL_ERROR', '共享模板包清单与请求不一致')
    }
    const content = await this.#fetchFiles(manifest, { distributionId, revision })
    if (!content) return false
    try {
      await files.sharedCache.writePackage({ manifest, ...content })
    } catch (error) {
      log.warn('共享模板包写入校验失败，重新下载', {
        distributionId,
        revision,
        error,
      })
      return false
    }
    await files.store.update((file) => void noteSharedCached(file, distributionId, revision))
    return true
  }

  /** Null as soon as a file is not what the manifest promises. */
  async #fetchFiles(
    { template, dataset, assets, extraTemplates = [] }: PackageFiles,
    detail: object,
  ) {
    const { transport, log } = this.#options
    const contents = new Map<SignedFile, Buffer>()
    for (const file of [template, dataset, ...assets, ...extraTemplates]) {
      const content = await transport.download(file.url, file.size)
      if (sha256Of(content) !== file.sha256) {
        log.warn(
          assets.includes(file) ? '内容包图片哈希不符，重新下载' : '内容包文件哈希不符，重新下载',
          detail,
        )
        return null
      }
      contents.set(file, content)
    }
    const bytesOf = (file: SignedFile) => contents.get(file) ?? Buffer.alloc(0)
    return {
      templateText: bytesOf(template).toString(),
      datasetText: bytesOf(dataset).toString(),
      extraTemplateTexts: extraTemplates.map((file) => bytesOf(file).toString()),
      assets: assets.map((file) => ({ sha256: file.sha256, content: bytesOf(file) })),
    }
  }
}

async function untilIntact(attempt: () => Promise<boolean>): Promise<void> {
  for (let count = 0; count < PACKAGE_ATTEMPTS; count++) if (await attempt()) return
  throw new CloudRequestError('HASH_MISMATCH')
}
