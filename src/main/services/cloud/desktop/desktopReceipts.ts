import { mkdir } from 'node:fs/promises'
import { basename, isAbsolute, join } from 'node:path'
import { isRecord, type JsonRecord } from '@/core/document/jsonRecord'
import { isPositiveInteger } from '@bridge/checks/cloudPayloads'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { sha256Of } from '@main/services/files/digest'
import { hasExtension } from '@main/services/files/paths'
import { readTextIfPresent } from '../storage/stateFiles'
import type { SharedDesktopOwner } from './desktopProject'

export interface SharedDesktopPlaces {
  /** Asked each time: users and online storage move it. */
  desktop: () => string
  dataFolder: string
  extension: string
}

export interface SharedDesktopReceipt {
  path: string
  revision: number
}

/** One small file for each team and distribution says where its desktop file lies. */
export class DesktopReceipts {
  readonly #places: SharedDesktopPlaces
  readonly #folder: string

  constructor(places: SharedDesktopPlaces) {
    this.#places = places
    this.#folder = join(places.dataFolder, 'shared-desktop')
  }

  receiptPath({ teamId }: SharedDesktopOwner, distributionId: string): string {
    return this.#pathOf(['team', teamId, distributionId])
  }

  validFile(path: string): boolean {
    return isAbsolute(path) && hasExtension(path, this.#places.extension)
  }

  /** Older versions kept one for each account. */
  async receipt(
    owner: SharedDesktopOwner,
    distributionId: string,
  ): Promise<SharedDesktopReceipt | null> {
    const legacyPath = this.#pathOf([owner.accountKey, owner.teamId, owner.userId, distributionId])
    return (await this.#read(this.receiptPath(owner, distributionId))) ?? this.#read(legacyPath)
  }

  async remember(
    owner: SharedDesktopOwner,
    distributionId: string,
    { path, revision }: SharedDesktopReceipt,
  ): Promise<void> {
    if (!this.validFile(path)) return
    await mkdir(this.#folder, { recursive: true })
    await writeFileAtomically(
      this.receiptPath(owner, distributionId),
      JSON.stringify({ path, revision }),
    )
  }

  async #read(receiptPath: string): Promise<SharedDesktopReceipt | null> {
    const text = await readTextIfPresent(receiptPath)
    if (text === null) return null
    const stored: unknown = JSON.parse(text)
    const {
      revision,
      fileName,
      path = this.#onDesktop(fileName),
    } = isRecord(stored) ? stored : ({} as JsonRecord)
    if (isPositiveInteger(revision) && typeof path === 'string' && this.validFile(path))
      return { path, revision }
    throw new Error('共享工程接收记录无效')
  }

  #onDesktop(fileName: unknown): string | null {
    return typeof fileName === 'string' && basename(fileName) === fileName
      ? join(this.#places.desktop(), fileName)
      : null
  }

  #pathOf(names: string[]): string {
    return join(this.#folder, `${sha256Of(JSON.stringify(names))}.json`)
  }
}
