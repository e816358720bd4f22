/*
 * Holds one login name in memory and in a JSON file under the cloud root. Failures stay inside: an
 * unreadable file gives null, and a failed write is logged.
 */
import { join } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import type { LogService } from '@main/services/log/logService'
import { readJsonFile, writeJsonFile } from '../storage/stateFiles'

/** The login name that is offered next time. A plain file: it outlasts missing encryption. */
export class RememberedLogin {
  name: string | null = null
  readonly #path: string
  readonly #log: Pick<LogService, 'warn'>

  constructor(cloudRoot: string, log: Pick<LogService, 'warn'>) {
    this.#path = join(cloudRoot, 'prefs.json')
    this.#log = log
  }

  async load(): Promise<void> {
    const prefs = await readJsonFile(this.#path).catch(() => null)
    // False when the file holds no record; the type check below makes null of that.
    const name = isRecord(prefs) && prefs.rememberedLoginName
    this.name = typeof name === 'string' && name !== '' ? name : null
  }

  /**
   * Memory comes first, so the name holds for this run even if writing fails.
   */
  async rememberLoginName(name: string | null): Promise<void> {
    this.name = name
    try {
      await writeJsonFile(this.#path, { rememberedLoginName: name })
    } catch (error) {
      this.#log.warn('保存「记住账号」失败', error)
    }
  }
}
