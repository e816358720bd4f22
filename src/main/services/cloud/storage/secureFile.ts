import { mkdir, readFile, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import type { LogService } from '@main/services/log/logService'
import type { ShellSecrets } from '@shell/desktopShell'
import { isMissingFile } from './stateFiles'

/** Encrypts and decrypts texts; the shell's `secrets` does it with the system's own keys. */
export type SecretCodec = ShellSecrets

/**
 * One JSON value, encrypted at rest, or in memory only where the system cannot encrypt. A file
 * that is written must have one such object: two would each remember their own latest value.
 */
export class SecureFile<Value> {
  /** Undefined until it is known; null when there is none. */
  private cached: Value | null | undefined
  private warnedUnavailable = false
  private unsaved = false

  constructor(
    readonly path: string,
    private readonly codec: SecretCodec,
    private readonly validate: (value: unknown) => Value | null,
    private readonly logger: Pick<LogService, 'warn'>,
  ) {}

  /** The disk has refused the latest value. */
  get isUnsaved(): boolean {
    return this.unsaved
  }

  /** Null also for a file that is damaged or another user's; it stays on the disk. */
  async read(): Promise<Value | null> {
    if (this.cached !== undefined) return this.cached
    const stored = await this.readFromDisk()
    // A write or a removal meanwhile is newer than what the disk said.
    if (this.cached === undefined) this.cached = stored
    return this.cached
  }

  /** Reads answer the value from now on, also when the disk refuses it. */
  async write(value: Value): Promise<void> {
    this.cached = value
    if (!this.codec.isAvailable()) return this.warnUnavailable()
    this.unsaved = true
    const bytes = this.codec.encrypt(JSON.stringify(value))
    await mkdir(dirname(this.path), { recursive: true })
    await writeFileAtomically(this.path, bytes)
    this.unsaved = false
  }

  async remove(): Promise<void> {
    this.cached = null
    await rm(this.path, { force: true })
  }

  private async readFromDisk(): Promise<Value | null> {
    if (!this.codec.isAvailable()) {
      this.warnUnavailable()
      return null
    }
    try {
      const value = this.validate(JSON.parse(this.codec.decrypt(await readFile(this.path))))
      if (value === null) this.warn('加密文件内容无效，按不存在处理')
      return value
    } catch (error) {
      if (!isMissingFile(error)) this.warn('加密文件读取失败，按不存在处理')
      return null
    }
  }

  private warnUnavailable(): void {
    if (this.warnedUnavailable) return
    this.warnedUnavailable = true
    this.warn('系统加密服务不可用，登录信息只保存在内存中，重启后需要重新登录')
  }

  private warn(message: string): void {
    this.logger.warn(message, { file: this.path })
  }
}
