/*
 * Keeps the list of known accounts in one encrypted index and hands out the session file of each
 * account. The session files decide what exists: loading drops entries whose file is gone, and
 * when the index gives no record it is rebuilt from the account folders. Callers load the index,
 * change their copy and give it back to saveIndex; removing an account's files leaves the index as
 * it is.
 */
import { existsSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isAccountKey } from '@bridge/checks/cloudPayloads'
import type { LogService } from '@main/services/log/logService'
import { accountKeyFor } from '../storage/accountKey'
import { userFolderOf } from '../storage/cloudFolders'
import { SecureFile, type SecretCodec } from '../storage/secureFile'
import {
  identityWithoutAccount,
  newEntry,
  parseAccountIndex,
  type AccountIndex,
} from './accountIndex'
import { SessionFile, type StoredSession } from './sessionFile'

export interface AccountStoreOptions {
  cloudRoot: string
  codec: SecretCodec
  log: Pick<LogService, 'info' | 'warn'>
  now: () => number
}

/** The account index and the session files. It never touches an account's caches and queues. */
export class AccountStore {
  readonly #indexFile: SecureFile<AccountIndex>
  readonly #sessionFiles = new Map<string, SessionFile>()

  constructor(readonly options: AccountStoreOptions) {
    const { cloudRoot, codec, log } = options
    this.#indexFile = new SecureFile(join(cloudRoot, 'accounts.bin'), codec, parseAccountIndex, log)
  }

  get cloudRoot(): string {
    return this.options.cloudRoot
  }

  userCacheRoot({ teamId, userId }: { teamId: string; userId: string }): string {
    return userFolderOf(this.cloudRoot, teamId, userId)
  }

  /** The same object every time: each holds the latest record in memory. */
  sessionFile(accountKey: string): SessionFile {
    // The key becomes a folder name below, so nothing but a well-formed key may reach the path.
    if (!isAccountKey(accountKey)) throw new Error('账号键格式无效')
    const { codec, log } = this.options
    // A second object for the same folder would have a queue of its own, and its writes could
    // overtake those of the first.
    const file =
      this.#sessionFiles.get(accountKey) ??
      new SessionFile(join(this.cloudRoot, 'accounts', accountKey), codec, log)
    this.#sessionFiles.set(accountKey, file)
    return file
  }

  /** Without accounts that have left: of those nothing is there. One that cannot be read is. */
  async loadIndex(): Promise<AccountIndex> {
    // Callers change the index they get, as migrateLegacy does, so they work on a copy.
    const stored = structuredClone(await this.#indexFile.read())
    if (!stored) return this.#rebuildIndex()
    const accounts = stored.accounts.filter(({ accountKey }) =>
      existsSync(this.sessionFile(accountKey).path),
    )
    const { current } = stored
    // With accounts A and B and A current, a deleted session file of A leaves [B], and
    // identityWithoutAccount([B]) chooses what is current. A stored "none" stays.
    const isCurrentKept =
      current.kind === 'account'
        ? accounts.some(({ accountKey }) => accountKey === current.accountKey)
        : current.kind === 'none'
    return {
      version: 1,
      current: isCurrentKept ? current : identityWithoutAccount(accounts),
      accounts,
    }
  }

  saveIndex(index: AccountIndex): Promise<void> {
    // Copied at once, so that what the caller changes while the write is pending does not slip
    // into it.
    return this.#indexFile.write(structuredClone(index))
  }

  /** Null also for a session that was copied there from another account's folder. */
  async readSession(accountKey: string): Promise<StoredSession | null> {
    const stored = await this.sessionFile(accountKey).read()
    return stored && accountKeyFor(stored.teamId, stored.userId) === accountKey ? stored : null
  }

  removeAccountFiles(accountKey: string): Promise<void> {
    return this.sessionFile(accountKey).remove()
  }

  async #rebuildIndex(): Promise<AccountIndex> {
    const { log, now } = this.options
    const names = await readdir(join(this.cloudRoot, 'accounts')).catch(() => [])
    // Other names are dropped first because readSession throws on them. Sorting makes the rebuilt
    // order independent of the order in which the disk lists the folders.
    const sessions = await Promise.all(
      names
        .filter(isAccountKey)
        .toSorted()
        .map((key) => this.readSession(key)),
    )
    const accounts = sessions.flatMap((stored) =>
      stored ? newEntry(stored.loginName, stored.session, now()) : [],
    )
    const index: AccountIndex = { version: 1, current: identityWithoutAccount(accounts), accounts }
    // With no readable session nothing is written, so the next load looks through the folders
    // again.
    if (accounts.length === 0) return index
    log.warn('专业版账号索引缺失或损坏，已按本机会话重建', { accounts: accounts.length })
    await this.saveIndex(index)
    return index
  }
}
