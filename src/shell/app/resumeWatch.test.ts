/*
 * Drives the watch with fake timers, moving the clock without running timers to imitate lost time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { watchForResume } from './resumeWatch'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('reports one resume for each sleep, and none for a busy moment', () => {
  const onResume = vi.fn()
  watchForResume(onResume)
  const spend = (lostSeconds: number) => {
    vi.setSystemTime(Date.now() + lostSeconds * 1000)
    vi.advanceTimersByTime(60_000)
  }
  // The next check sees 20 + 10 = 30 seconds, under the limit of 40; after 3600 lost seconds one
  // check sees 3610, and the later ones see 10 again.
  spend(20)
  expect(onResume).toHaveBeenCalledTimes(0)
  spend(3600)
  expect(onResume).toHaveBeenCalledTimes(1)
})
