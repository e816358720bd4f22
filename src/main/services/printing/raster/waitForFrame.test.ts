/*
 * Runs the wait for a frame against a painter that takes a fixed time for each picture, under fake
 * timers that move both its delay and the clock. Each case gives the outcome as text together with
 * the seconds that went by.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { OffscreenPage, Painting } from '@shell/desktopShell'
import { markerGray } from './frameMarker'
import { waitForFrame } from './waitForFrame'

const SIZE = { width: 20, height: 20 }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Waits for level 1 from a painter that takes this long for each frame. */
function wait(paintingMs: number, level: number) {
  const pixels = new Uint8Array(SIZE.width * SIZE.height * 4).fill(markerGray(level))
  const paint = () =>
    new Promise<Painting>((resolve) => {
      setTimeout(resolve, paintingMs, { ...SIZE, pixels })
    })
  const window = { scale: 1, paint } as unknown as OffscreenPage
  const expected = { level: 1, minWidth: SIZE.width, minHeight: SIZE.height }
  const start = performance.now()
  return waitForFrame(window, expected, (_, last) => `last: ${last.level}`)
    .then(() => 'painted', String)
    .then((outcome) => [outcome, (performance.now() - start) / 1000])
}

// The limit of 3 s is looked at only after a painting has come, so a single right frame after 60 s
// still counts. Wrong frames every 500 ms are compared at 0.5, 1, 1.5 s and so on; the sixth comes
// at 3000 ms, which reaches the limit and ends the wait.
it.each([
  { painter: 'is slow', paintingMs: 60_000, level: 1, end: ['painted', 60] },
  { painter: 'shows other labels', paintingMs: 500, level: 2, end: ['Error: last: 2', 3] },
])('a painter that $painter: $end.0 after $end.1 s', async ({ paintingMs, level, end }) => {
  const waiting = wait(paintingMs, level)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await waiting).toEqual(end)
})
