/*
 * Keeps one login session and one local snapshot of product rows behind a single object for the
 * rest of the program. Both are loaded from disk once, and the methods that need them wait for
 * that load first. The login, the version check and the sync turn what they catch into a result,
 * and the last failure, the offline flag and the progress are kept here for the status. Changes of
 * state are announced by broadcasting a whole fresh status, not a difference.
 */
import { join } from 'node:path'
import type { ProductRow } from '@/core/productData/productColumns'
import type {
  DataSourceCheckResult,
  DataSourceFailure,
  DataSourceLoginResult,
  DataSourceProgress,
  DataSourceStatus,
  DataSourceSyncResult,
  ProductQuery,
  ProductQueryResult,
} from '@bridge/dataSourceRecords'
import { ProductApiClient } from './api/productApiClient'
import type { DataSourceEnvironment } from './dataSourceEnvironment'
import { DataSourceError, failureOf } from './dataSourceError'
import { ProductSession } from './login/productSession'
import { SnapshotStore } from './snapshot/snapshotStore'
import { syncProducts } from './snapshot/syncProducts'

const NOT_CONFIGURED = {
  ok: false,
  failure: new DataSourceError('NOT_CONFIGURED').toFailure(),
} as const

interface WholeSnapshot {
  readonly remote: readonly ProductRow[]
  readonly dataVersion: string
  readonly dataTime: string | null
}

/**
 * The result settles only after the cleanup in syncNow, so whoever awaits it finds the service
 * idle again.
 */
interface RunningSync {
  readonly result: Promise<DataSourceSyncResult>
  readonly abort: AbortController
}

/** The one owner of the online product data in a run. Failures are answers, never exceptions. */
export class DataSourceService {
  private readonly session: ProductSession
  /** Null for a brand without product data. */
  private readonly source: { store: SnapshotStore; client: ProductApiClient } | null
  private loaded: Promise<unknown> | null = null
  private syncing: RunningSync | null = null
  /**
   * Null between syncs, and in a new one until its first progress report.
   */
  private progress: DataSourceProgress | null = null
  private lastError: DataSourceFailure | null = null
  /**
   * Follows the last noted failure, whose code decides it; a version check or sync that succeeds
   * clears it.
   */
  private offline = false

  constructor(private readonly env: DataSourceEnvironment) {
    const { config, fetcher, noLogin: anonymous, allowLoopbackHttp } = env
    // A function, not a value: the session is assigned on the next line, and a token kept by a
    // later login must reach the client without building it anew.
    const readToken = () => this.session.token()
    this.session = new ProductSession(env)
    this.source = config && {
      store: new SnapshotStore(join(env.dir, 'snapshot.json'), config.baseUrl),
      client: new ProductApiClient({ ...config, anonymous }, fetcher, readToken, allowLoopbackHttp),
    }
  }

  async getStatus(): Promise<DataSourceStatus> {
    // Without this wait an early caller would be told of no login and zero rows although both lie
    // on the disk.
    await this.ensureLoaded()
    const store = this.source?.store
    return {
      enabled: this.source !== null,
      login: this.session.loggedIn ? 'logged_in' : 'logged_out',
      ...(this.env.noLogin && { noLogin: true }),
      sync: this.syncing ? 'syncing' : 'idle',
      progress: this.progress,
      lastSyncedAt: store?.lastSyncedAt ?? null,
      dataVersion: store?.dataVersion ?? null,
      rowCount: store?.rowCount ?? 0,
      latestUpdatedAt: store?.latestUpdatedAt ?? null,
      dataTime: store?.dataTime ?? null,
      lastError: this.lastError,
      offline: this.offline,
    }
  }

  async login(): Promise<DataSourceLoginResult> {
    await this.ensureLoaded()
    if (!this.env.config) return NOT_CONFIGURED
    // No browser opens where no login is needed.
    if (this.env.noLogin) return { ok: true }
    try {
      await this.session.signIn(this.env.config)
      this.lastError = null
      this.env.log.info('已登录产品资料系统')
      return { ok: true }
    } catch (error) {
      const failure = failureOf(error)
      // A newer login cancels the one that waits. If that counted as an error, the older call
      // could overwrite the outcome of the newer.
      if (failure.code !== 'LOGIN_CANCELLED') this.lastError = failure
      return { ok: false, failure }
    } finally {
      // Awaited, so the status has been broadcast before the caller gets its result.
      await this.publish()
    }
  }

  /** Only development runs use one. */
  async useStaticToken(token: string): Promise<void> {
    await this.ensureLoaded()
    await this.session.keep(token)
    this.lastError = null
  }

  cancelLogin(): void {
    this.session.cancelLogin()
  }

  /** What was synced stays. */
  async logout(): Promise<void> {
    await this.ensureLoaded()
    // Only signals the sync to stop and does not wait for its end.
    this.cancelSync()
    // If the token file cannot be removed this rejects, and neither the last error nor the
    // broadcast status changes.
    await this.session.signOut()
    this.lastError = null
    await this.publish()
  }

  /** Joins a sync that runs. */
  syncNow(): Promise<DataSourceSyncResult> {
    // No await lies between this test and the assignment of syncing below, so two calls in a row
    // cannot start two syncs.
    if (this.syncing) return this.syncing.result
    const abort = new AbortController()
    const result = this.runSync(abort.signal).finally(() => {
      // Cleared before publishing, or the last status of a sync would still say that it runs. The
      // callback runs asynchronously, thus after syncing has been set.
      this.syncing = null
      this.progress = null
      void this.publish()
    })
    this.syncing = { result, abort }
    void this.publish()
    return result
  }

  cancelSync(): void {
    // Does nothing when idle. The sync stays registered until it settles, so a syncNow in between
    // joins the cancelled one.
    this.syncing?.abort.abort()
  }

  /** Downloads no rows. */
  async checkUpdate(): Promise<DataSourceCheckResult> {
    await this.ensureLoaded()
    if (!this.source) return NOT_CONFIGURED
    if (!this.session.loggedIn) return this.noteFailure(new DataSourceError('NOT_LOGGED_IN'))
    const { client, store } = this.source
    try {
      const remote = await client.fetchVersion()
      this.offline = false
      // Versions are compared for equality only, not for order. A stored resume point counts as
      // behind even at equal versions, since that sync still lacks pages.
      const isBehind = remote.dataVersion !== store.dataVersion || store.resume !== null
      const hasUpdate = isBehind || store.lacksSuppliersOf(remote)
      // With an update to fetch, only the sync can tell that the source is well again.
      if (!hasUpdate) this.lastError = null
      return { ok: true, hasUpdate, remoteVersion: remote.dataVersion }
    } catch (error) {
      const refusal = this.noteFailure(error)
      void this.publish()
      return refusal
    }
  }

  async queryRows(query: ProductQuery): Promise<ProductQueryResult> {
    await this.ensureLoaded()
    return this.source?.store.query(query) ?? { rows: [], total: 0 }
  }

  /** Null while the rows are of two versions: a sync has changed some and is not complete. */
  async wholeSnapshot(): Promise<WholeSnapshot | null> {
    await this.ensureLoaded()
    const store = this.source?.store
    // The version is also null before the first completed sync and after rows were salvaged from a
    // damaged file.
    if (!store?.dataVersion || store.resume) return null
    const { dataVersion, dataTime } = store
    return { remote: store.ordered(), dataVersion, dataTime }
  }

  private ensureLoaded(): Promise<unknown> {
    // Keeps the promise, not its outcome: calls that overlap share one load, and a later load
    // cannot replace rows that a sync has changed since.
    return (this.loaded ??= Promise.all([this.source?.store.load(), this.session.load()]))
  }

  private async publish(): Promise<void> {
    this.env.broadcast(await this.getStatus())
  }

  private async runSync(signal: AbortSignal): Promise<DataSourceSyncResult> {
    await this.ensureLoaded()
    if (!this.source) return NOT_CONFIGURED
    if (!this.session.loggedIn) return this.noteFailure(new DataSourceError('NOT_LOGGED_IN'))
    const onProgress = (done: number, total: number | null) => {
      this.progress = { done, total }
      void this.publish()
    }
    try {
      const outcome = await syncProducts({ ...this.source, signal, now: this.env.now, onProgress })
      this.lastError = null
      this.offline = false
      return { ok: true, ...outcome }
    } catch (error) {
      return this.noteFailure(error)
    }
  }

  /**
   * Shared by check and sync, so both leave the same traces. Any failure but a cancellation
   * replaces the last error, and a code other than OFFLINE also ends the offline state.
   */
  private noteFailure(error: unknown): { ok: false; failure: DataSourceFailure } {
    const failure = failureOf(error)
    const { code } = failure
    // What was wrong before the user stopped a sync still is.
    if (code === 'CANCELLED') return { ok: false, failure }
    this.lastError = failure
    this.offline = code === 'OFFLINE'
    // Drops the login flag at once, so the status published next already shows it.
    if (code === 'NOT_LOGGED_IN') this.session.forget()
    this.env.log.warn('产品资料同步失败', { code })
    return { ok: false, failure }
  }
}
