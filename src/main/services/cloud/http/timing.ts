import type { CloudConfig, DelayRange } from './cloudConfig'

export interface Timing {
  config: CloudConfig
  /** Milliseconds since the epoch. */
  now: () => number
  /** From 0 up to, but not including, 1. */
  random: () => number
}

/** Doubles with each failure. The spread keeps many computers from coming back together. */
export function backoffDelay(failures: number, { config, random }: Timing): number {
  const baseMs = Math.min(config.backoffMaxMs, config.backoffInitialMs * 2 ** (failures - 1))
  return Math.max(0, Math.round(baseMs * (1 + config.backoffJitter * (2 * random() - 1))))
}

/** One that is longer than any was begun under another clock, and is over. */
export function pauseLeftMs(endsAt: number, now: number, longestMs: number): number {
  const leftMs = endsAt - now
  return leftMs > longestMs ? 0 : Math.max(0, leftMs)
}

export function randomIn({ min, max }: DelayRange, random: () => number): number {
  return min + Math.max(0, Math.round(random() * (max - min)))
}

export function isoTime(timeMs: number): string {
  return new Date(timeMs).toISOString()
}
