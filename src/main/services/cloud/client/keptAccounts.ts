import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { LogService } from '@main/services/log/logService'
import type { AccountEntry, AccountIndex } from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { AccountStore } from '../accounts/accountStore'
import { CloudRequestError } from '../http/cloudRequestError'
import type { SyncRole } from '../sync/syncEngine'

/** The accounts that are signed in on this computer, and which identity is current. */
export class KeptAccounts {
  index: AccountIndex = { version: 1, current: { kind: 'none' }, accounts: [] }
  readonly runtimes = new Map<string, AccountRuntime>()
  /** Why an administrator's decision ended the last account identity. */
  identityError: CloudErrorCode | null = null
  readonly #log: Pick<LogService, 'error'>
  #indexWrite = Promise.resolve()

  constructor(
    readonly store: AccountStore,
    log: Pick<LogService, 'error'>,
  ) {
    this.#log = log
  }

  currentRuntime(): AccountRuntime | undefined {
    const { current } = this.index
    return current.kind === 'account' ? this.runtimes.get(current.accountKey) : undefined
  }

  requireCurrent(): AccountRuntime {
    const runtime = this.currentRuntime()
    if (!runtime) throw new CloudRequestError('NOT_LOGGED_IN')
    return runtime
  }

  entry(accountKey: string): AccountEntry | undefined {
    return this.index.accounts.find((entry) => entry.accountKey === accountKey)
  }

  isCurrent(accountKey: string): boolean {
    const { current } = this.index
    return current.kind === 'account' && current.accountKey === accountKey
  }

  roleOf(accountKey: string): SyncRole {
    return this.isCurrent(accountKey) ? 'current' : 'background'
  }

  /** Only a print point needs it: the office can work on its own files under its account. */
  isLocalAvailable(): boolean {
    const hasPrinter = [...this.runtimes.values()].some(
      ({ session }) => session.user.role === 'printer',
    )
    return hasPrinter || this.index.current.kind === 'local'
  }

  /** Writes the index as it stands when its turn comes. Never fails: the one in memory holds. */
  saveIndex(): Promise<void> {
    this.#indexWrite = this.#indexWrite
      .then(() => this.store.saveIndex(this.index))
      .catch((error: unknown) => this.#log.error('保存专业版账号索引失败', error))
    return this.#indexWrite
  }
}
