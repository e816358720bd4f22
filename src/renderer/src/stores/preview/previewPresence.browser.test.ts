import { expect, it, onTestFinished, vi } from 'vitest'
import { isPreviewWindowOpen, startPreviewPresence } from './previewPresence'

it('tells of an open preview until its page goes, or has been silent for two minutes', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const seenIn = (ms: number) => isPreviewWindowOpen(localStorage, Date.now() + ms)
  startPreviewPresence()
  vi.advanceTimersByTime(300_000)
  expect([seenIn(0), seenIn(119_999), seenIn(120_000)]).toEqual([true, true, false])

  window.dispatchEvent(new Event('pagehide'))
  vi.advanceTimersByTime(5000)
  expect(seenIn(0)).toBe(false)
})
