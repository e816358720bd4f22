import { join } from 'node:path'
import { createWorkQueues } from '@main/services/files/workQueues'
import type { LogService } from '@main/services/log/logService'
import { isMissingFile, readJsonFile, writeJsonFile } from '../storage/stateFiles'
import { emptySyncFile, parseSyncFile, type SyncFile } from './syncFile'

/** An account's "sync.json". A damaged one counts as empty, so the next pull lists everything. */
export class SyncStore {
  readonly #path: string
  readonly #log: Pick<LogService, 'warn'>
  readonly #queue = createWorkQueues()
  #state: Promise<SyncFile> | null = null

  constructor(userFolder: string, log: Pick<LogService, 'warn'>) {
    this.#path = join(userFolder, 'sync.json')
    this.#log = log
  }

  /** The last state that reached the disk. Every guard asks, so it is shared: only to be read. */
  snapshot(): Promise<Readonly<SyncFile>> {
    return (this.#state ??= this.#load())
  }

  /** The change edits a copy, which becomes the state once it is written. */
  update(change: (file: SyncFile) => void): Promise<void> {
    return this.#queue.run(this.#path, async () => {
      const { tasks, distributions, ...rest } = await this.snapshot()
      // The summaries are most of the file, and are only ever replaced as a whole.
      const file = {
        ...emptySyncFile(),
        ...structuredClone(rest),
        tasks: [...tasks],
        distributions: [...distributions],
      }
      change(file)
      await writeJsonFile(this.#path, file)
      this.#state = Promise.resolve(file)
    })
  }

  async #load(): Promise<SyncFile> {
    try {
      const file = parseSyncFile(await readJsonFile(this.#path))
      if (file) return file
      this.#log.warn('同步状态文件格式无效，将从头全量同步')
    } catch (error) {
      if (!isMissingFile(error)) this.#log.warn('同步状态文件读取失败，将从头全量同步')
    }
    return emptySyncFile()
  }
}
