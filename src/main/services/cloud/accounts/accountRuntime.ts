import { isDeepStrictEqual } from 'node:util'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { RouteId, SessionInfo, TokenPair } from '@contract/index'
import { waitAtMost } from '@main/services/waitAtMost'
import type { RouteAnswer, RouteCallInput } from '../http/apiTransport'
import { CloudRequestError, errorCodeOf, isSessionLost } from '../http/cloudRequestError'
import { accountKeyFor } from '../storage/accountKey'
import { SyncEngine, type SyncRole } from '../sync/syncEngine'
import { SYNC_PAGE_LIMIT, type SyncTransport } from '../sync/syncOptions'
import { pendingRecordsOf, type AccountFiles } from './accountFiles'
import { createAccountPermissions, type LocalPermissions } from './accountPermissions'
import type { AccountEntry } from './accountIndex'
import type { AccountRuntimeHost } from './accountRuntimeHost'
import { AccountTokens } from './accountTokens'
import type { SessionFile } from './sessionFile'
import { storedSessionOf, unreadableSessionOf, type StoredSession } from './sessionFile'

/** Whoever signs out is out, whether or not the service hears of it. */
const REVOKE_TIMEOUT_MS = 1_000

/** One signed-in account while the program runs. A lost login stops this account alone. */
export class AccountRuntime {
  readonly accountKey: string
  readonly teamId: string
  readonly userId: string
  readonly files: AccountFiles
  readonly engine: SyncEngine
  session: SessionInfo
  loginName: string
  /** Why the account needs a new login; null while it has one. */
  lastError: CloudErrorCode | null = null
  readonly #host: AccountRuntimeHost
  readonly #sessionFile: SessionFile
  readonly #tokens: AccountTokens
  readonly #permissions
  #isRemoved = false

  /** Also with files that cannot be read: the other accounts and the open work do not depend on them. */
  static async open(
    host: AccountRuntimeHost,
    entry: AccountEntry,
    role: SyncRole,
  ): Promise<AccountRuntime> {
    const stored = await host.accounts.readSession(entry.accountKey)
    const runtime = new AccountRuntime(host, stored ?? unreadableSessionOf(entry), role)
    const { queue, sharedQueue } = runtime.files
    for (const [name, records] of Object.entries({ 任务: queue, 共享模板: sharedQueue }))
      await records.initialize().catch((error: unknown) => {
        host.log.error(`${name}打印记录队列读取失败`, error)
      })
    if (stored === null) host.log.warn('本机登录无法读取，需要重新登录')
    if (!stored?.refreshToken) runtime.#markNeedsLogin('NOT_LOGGED_IN')
    return runtime
  }

  private constructor(host: AccountRuntimeHost, stored: StoredSession, role: SyncRole) {
    this.#host = host
    this.teamId = stored.teamId
    this.userId = stored.userId
    this.accountKey = accountKeyFor(stored.teamId, stored.userId)
    this.session = stored.session
    this.loginName = stored.loginName
    this.files = host.filesOf(stored)
    this.#sessionFile = host.accounts.sessionFile(this.accountKey)
    this.#tokens = new AccountTokens(host, this.#sessionFile)
    this.#permissions = createAccountPermissions(this.files.permissionCache, host)
    this.engine = new SyncEngine(role, {
      ...host,
      teamId: this.teamId,
      userId: this.userId,
      files: this.files,
      transport: this.#syncTransport(),
      beforeChanges: (changes) => host.beforeChanges(this, changes),
      onSession: (session) => this.#observeSession(session),
      onStatus: host.stateChanged,
      onTaskEvent: (event) => host.taskEvent(this, event),
      onSharedEvent: (event) => host.sharedEvent(this, event),
      activeShared: () => host.activeShared(this),
    })
  }

  get needsLogin(): boolean {
    return this.lastError !== null
  }

  startSync(delayMs = 0): void {
    if (this.needsLogin || this.#isRemoved) return
    this.engine.start(delayMs).catch((error: unknown) => {
      this.#host.log.error('启动同步失败', error)
    })
  }

  /** For good: the session file may be the next login's already. */
  stop(): void {
    this.#isRemoved = true
    this.#tokens.beginChain(null)
    this.engine.stop()
  }

  async acceptLogin(loginName: string, tokens: TokenPair, session: SessionInfo): Promise<void> {
    // While the login was lost, the office may have changed the account's role and rights.
    await this.#host.beforeChanges(this, { ...(await this.files.store.snapshot()), session })
    this.#tokens.beginChain(tokens)
    this.lastError = null
    this.loginName = loginName
    this.session = session
    await this.#sessionFile.write(storedSessionOf(loginName, tokens, session))
    await this.#permissions.recordPermissions(session)
  }

  /** Called after a change of the password. */
  async storeTokens(tokens: TokenPair): Promise<void> {
    if (this.#isRemoved) return
    this.#tokens.beginChain(tokens)
    await this.#tokens.storeRefreshToken(tokens)
  }

  pendingRecords(): Promise<number> {
    return pendingRecordsOf(this.files)
  }

  localPermissions(): Promise<LocalPermissions | null> {
    return this.#permissions.localPermissions(this.session)
  }

  /** An input that is a function is asked for at each attempt, once the access token is settled. */
  async authorized<Id extends RouteId>(
    id: Id,
    input: RouteCallInput | (() => Promise<RouteCallInput>),
  ): Promise<RouteAnswer<Id>> {
    for (let isLastAttempt = false; ; isLastAttempt = true) {
      if (this.needsLogin || this.#isRemoved) throw new CloudRequestError('NOT_LOGGED_IN')
      const { generation } = this.#tokens
      let token: string | undefined
      try {
        token = await this.#tokens.accessToken()
        return await this.#host.transport.call(
          id,
          typeof input === 'function' ? await input() : input,
          token,
        )
      } catch (error) {
        const code = errorCodeOf(error)
        if (!isSessionLost(code)) throw error
        const isOfEarlierLogin = generation !== this.#tokens.generation
        const mayHelpToRepeat = isOfEarlierLogin
          ? !this.needsLogin
          : code === 'TOKEN_EXPIRED' && token !== undefined
        if (isLastAttempt || !mayHelpToRepeat) {
          if (!isOfEarlierLogin) await this.#loseSession(code)
          throw error
        }
        this.#tokens.forgetAccess(token)
      }
    }
  }

  /** Leaving works offline too: a token that was not revoked expires by itself. */
  async revokeRefreshToken(): Promise<void> {
    // A refresh on the way to the request spends the token that was stored before it.
    const input = async () => ({ body: { refreshToken: await this.#tokens.refreshToken() } })
    const revoking = this.authorized('logout', input).catch(() => {})
    await waitAtMost(REVOKE_TIMEOUT_MS, revoking)
  }

  #syncTransport(): SyncTransport {
    return {
      syncChanges: async (cursor) => {
        const page = await this.authorized('syncChanges', {
          query: { cursor: cursor ?? undefined, limit: SYNC_PAGE_LIMIT },
        })
        // The next login may have saved a newer page meanwhile.
        if (this.#isRemoved) throw new CloudRequestError('NOT_LOGGED_IN')
        return page
      },
      taskPackage: (id, revision) =>
        this.authorized('getTaskPackage', { params: { id }, query: { revision } }),
      distributionPackage: (id, revision) =>
        this.authorized('getDistributionPackage', { params: { id }, query: { revision } }),
      download: (url, size) => this.#host.transport.download(url, size),
      uploadPrintRecords: (records) => this.authorized('reportPrintRecords', { body: { records } }),
    }
  }

  async #loseSession(code: CloudErrorCode): Promise<void> {
    const { log, accountRevoked, beforeLoss, stateChanged } = this.#host
    this.#tokens.beginChain(null)
    const { generation } = this.#tokens
    if (code === 'DEVICE_UNBOUND' || code === 'ACCOUNT_DISABLED') {
      log.warn('管理员已收回这个登录，清除该账号的本机会话', { code })
      return accountRevoked(this, code)
    }
    await beforeLoss(this)
    // A new login came meanwhile.
    if (generation !== this.#tokens.generation) return
    log.warn('专业版登录已失效，需要重新登录；已缓存的任务照常可用', { code })
    this.#markNeedsLogin(code)
    await this.#sessionFile
      .update({ refreshToken: null, refreshExpiresAt: null })
      .catch((error: unknown) => {
        log.error('保存登录状态失败', error)
      })
    stateChanged()
  }

  #markNeedsLogin(code: CloudErrorCode): void {
    this.lastError = code
    this.engine.markNeedsLogin(code)
  }

  async #observeSession(session: SessionInfo): Promise<void> {
    if (this.#isRemoved) return
    // It would decide whose folder the guards open, and make the session file unreadable.
    if (session.team.id !== this.teamId || session.user.id !== this.userId) {
      throw new CloudRequestError('INTERNAL_ERROR', '同步得到的会话属于别的账号')
    }
    const isChanged = !isDeepStrictEqual(
      { ...this.session, serverTime: session.serverTime },
      session,
    )
    this.session = session
    // A disk that was full when the tokens were renewed may have room again.
    if (isChanged || this.#sessionFile.isUnsaved) await this.#sessionFile.update({ session })
    await this.#permissions.recordPermissions(session)
    this.#host.sessionObserved(this, session)
    this.#host.stateChanged()
  }
}
