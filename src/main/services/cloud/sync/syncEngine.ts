import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { errorCodeOf, isNetworkProblem, isSessionLost } from '../http/cloudRequestError'
import { backoffDelay, isoTime, randomIn } from '../http/timing'
import { cleanupShared } from './cleanupShared'
import { PackageDownloads } from './packageDownloads'
import { pullChanges } from './pullChanges'
import type { SyncEngineOptions } from './syncOptions'
import { uploadRecords } from './uploadRecords'

export type SyncRole = 'current' | 'background'

interface SyncEngineStatus {
  connection: 'syncing' | 'offline' | 'online' | 'needs_login'
  lastSyncedAt: string | null
  lastError: CloudErrorCode | null
  nextRetryAt: string | null
}

/** Accounts that wait for the gate do not all go through at once. */
const GATE_STAGGER_MS = { min: 0, max: 5_000 }

/** Decides when an account syncs. A run pulls the changes, uploads, downloads and cleans up. */
export class SyncEngine {
  readonly downloads: PackageDownloads
  readonly #options: SyncEngineOptions
  #role: SyncRole
  #status: SyncEngineStatus = {
    connection: 'syncing',
    lastSyncedAt: null,
    lastError: null,
    nextRetryAt: null,
  }
  #next: { at: number; timer: NodeJS.Timeout } | null = null
  #running: Promise<void> | null = null
  /** Null while the engine is stopped. */
  #unsubscribeGate: (() => void) | null = null
  /** Failures in a row that were not the network's. */
  #failures = 0
  #backgroundSince: number | null = null
  /** The service has answered the latest run: records need not wait for the next. */
  #isReached = false

  constructor(role: SyncRole, options: SyncEngineOptions) {
    this.#role = role
    this.#options = options
    this.downloads = new PackageDownloads(options)
  }

  get status(): Readonly<SyncEngineStatus> {
    return this.#status
  }

  async start(delayMs = 0): Promise<void> {
    const { gate, files } = this.#options
    this.#unsubscribeGate ??= gate.onRecovered(this.#recovered)
    this.#patch({ lastSyncedAt: (await files.store.snapshot()).lastSyncedAt })
    if (delayMs > 0) this.#schedule(delayMs)
    else await this.syncNow()
  }

  /** A run that is under way goes on, but starts no further download and reports no success. */
  stop(): void {
    this.#unsubscribeGate?.()
    this.#unsubscribeGate = null
    this.#clearTimer()
  }

  markNeedsLogin(code: CloudErrorCode): void {
    this.stop()
    this.#patch({ connection: 'needs_login', lastError: code, nextRetryAt: null })
  }

  /** Whatever the backoff says. During a run it waits for that one. */
  async syncNow(): Promise<void> {
    if (this.#isStopped()) return
    this.#clearTimer()
    this.#failures = 0
    await this.#run()
  }

  /** A timer that should have fired while the computer slept is replaced too. */
  syncSoon(delayMs: number): void {
    const dueInMs = this.#dueInMs()
    if (!this.#running && !(dueInMs > 0 && dueInMs <= delayMs)) this.#schedule(delayMs)
  }

  setRole(role: SyncRole): void {
    if (role === this.#role) return
    this.#role = role
    const isFarOff = this.#dueInMs() > this.#options.config.syncIntervalMs
    if (role === 'current' && this.#failures === 0 && isFarOff) this.syncSoon(0)
  }

  setForeground(isForeground: boolean): void {
    if (!isForeground) return void (this.#backgroundSince ??= this.#options.now())
    const wasIdle = this.#isIdle()
    this.#backgroundSince = null
    if (wasIdle && this.#failures === 0 && this.#next) this.#schedule(this.#normalInterval())
  }

  /** Offline, or before a run has read the feed, the records wait for that. */
  async uploadSoon(): Promise<void> {
    if (!this.#isStopped() && this.#isReached) await uploadRecords(this.#options, { force: false })
  }

  /** For an account that is about to leave: on to the end of its queues. */
  uploadAll(): Promise<void> {
    return uploadRecords(this.#options, { force: true, maxBatches: Infinity })
  }

  readonly #recovered = () => {
    this.syncSoon(randomIn(this.#options.config.recoveryStaggerMs, this.#options.random))
  }

  #run(): Promise<void> {
    return (this.#running ??= this.#runOnce().finally(() => (this.#running = null)))
  }

  async #runOnce(): Promise<void> {
    const options = this.#options
    this.#isReached = false
    this.#patch({ connection: 'syncing', nextRetryAt: null })
    let serviceTime: string
    try {
      serviceTime = await pullChanges(options, () => options.gate.reportSuccess(this.#recovered))
    } catch (error) {
      const code = errorCodeOf(error)
      // Whatever is wrong with the feed, the office must not miss the records for it.
      if (!isNetworkProblem(code) && !isSessionLost(code))
        await uploadRecords(options, { force: false })
      return this.#handleFailure(code)
    }
    this.#isReached = true
    await uploadRecords(options, { force: true })
    await this.downloads.downloadMissingRevisions(() => this.#isStopped())
    await this.downloads.downloadMissingShared(() => this.#isStopped())
    await cleanupShared(options, serviceTime)
    await uploadRecords(options, { force: true })
    if (this.#isStopped()) return
    this.#failures = 0
    const lastSyncedAt = isoTime(options.now())
    // The time is only shown; the next run writes it again.
    await options.files.store.update((file) => (file.lastSyncedAt = lastSyncedAt)).catch(() => {})
    if (this.#isStopped()) return
    this.#patch({ connection: 'online', lastSyncedAt, lastError: null })
    this.#schedule(this.#normalInterval())
  }

  #handleFailure(code: CloudErrorCode): void {
    const { gate, log } = this.#options
    if (isSessionLost(code)) return this.markNeedsLogin(code)
    if (!isNetworkProblem(code) && code !== 'INTERNAL_ERROR') log.warn('同步失败', { code })
    if (this.#isStopped()) return
    const delayMs = isNetworkProblem(code)
      ? this.#staggered(gate.reportFailure())
      : backoffDelay(++this.#failures, this.#options)
    this.#retryIn(delayMs, code)
  }

  #staggered(pauseMs: number): number {
    return pauseMs + randomIn(GATE_STAGGER_MS, this.#options.random)
  }

  #retryIn(delayMs: number, lastError: CloudErrorCode | null): void {
    this.#patch({
      connection: 'offline',
      lastError,
      nextRetryAt: isoTime(this.#options.now() + delayMs),
    })
    this.#schedule(delayMs)
  }

  #schedule(delayMs: number): void {
    this.#clearTimer()
    if (this.#isStopped()) return
    const timer = setTimeout(() => this.#runUnlessBlocked(), delayMs).unref()
    this.#next = { at: this.#options.now() + delayMs, timer }
  }

  #runUnlessBlocked(): void {
    this.#next = null
    const pauseMs = this.#options.gate.pauseMs()
    if (pauseMs === 0 || this.#running) void this.#run()
    else this.#retryIn(this.#staggered(pauseMs), this.#status.lastError)
  }

  #clearTimer(): void {
    clearTimeout(this.#next?.timer)
    this.#next = null
  }

  #dueInMs(): number {
    return this.#next ? this.#next.at - this.#options.now() : Infinity
  }

  #normalInterval(): number {
    const { config } = this.#options
    if (this.#isIdle()) return config.idleSyncIntervalMs
    return this.#role === 'background' ? config.backgroundSyncIntervalMs : config.syncIntervalMs
  }

  #isIdle(): boolean {
    const { config, now } = this.#options
    return this.#backgroundSince !== null && now() - this.#backgroundSince >= config.idleAfterMs
  }

  #isStopped(): boolean {
    return this.#unsubscribeGate === null
  }

  #patch(change: Partial<SyncEngineStatus>): void {
    this.#status = { ...this.#status, ...change }
    this.#options.onStatus()
  }
}
