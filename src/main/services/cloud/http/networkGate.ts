import { backoffDelay, pauseLeftMs, type Timing } from './timing'

/** One backoff for all accounts: when the network goes, they fail together and wait together. */
export class NetworkGate {
  readonly #timing: Timing
  readonly #listeners = new Set<() => void>()
  #failures = 0
  #retryAt: number | null = null

  constructor(timing: Timing) {
    this.#timing = timing
  }

  /** 0 while requests may go out. */
  pauseMs(): number {
    const { config, now } = this.#timing
    const longestMs = config.backoffMaxMs * (1 + config.backoffJitter)
    return this.#retryAt === null ? 0 : pauseLeftMs(this.#retryAt, now(), longestMs)
  }

  /** Answers how long to wait. A request that fails during a wait was sent before it began. */
  reportFailure(): number {
    const leftMs = this.pauseMs()
    if (leftMs > 0) return leftMs
    const delayMs = backoffDelay(++this.#failures, this.#timing)
    this.#retryAt = this.#timing.now() + delayMs
    return delayMs
  }

  /** After an outage it wakes every listener but the one of the account that got through. */
  reportSuccess(source?: () => void): void {
    const others = this.#failures > 0 ? [...this.#listeners].filter((each) => each !== source) : []
    this.reset()
    for (const listener of others) listener()
  }

  reset(): void {
    this.#failures = 0
    this.#retryAt = null
  }

  onRecovered(listener: () => void): () => void {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }
}
