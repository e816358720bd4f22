/*
 * Checks when the splash closes, that it closes once, and what its page contains. A stub takes the
 * place of the shell and records closing times or page addresses.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { showSplash } from './splash'

const SPLASH = { logoDataUrl: 'data:image/png;base64,', background: '#FFF', accent: '#FEA613' }

// The fake clock has to cover `performance.now()` as well, because the splash measures its age
// with it.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  { dismissedAt: [200], closedAt: 900 },
  { dismissedAt: [2000, 3000], closedAt: 2000 },
  { dismissedAt: [], closedAt: 30_000 },
])('dismissed at $dismissedAt ms, it closes once, at $closedAt', ({ dismissedAt, closedAt }) => {
  const start = Date.now()
  const closings: number[] = []
  const openSplash = () => ({ close: () => void closings.push(Date.now() - start) })
  const { dismiss } = showSplash({ openSplash }, SPLASH, '标签', '正在启动…')!
  for (const time of dismissedAt) {
    // Times count from the start, so 2000 and 3000 advance the clock by 2000 and then by 1000.
    vi.advanceTimersByTime(start + time - Date.now())
    dismiss()
  }
  // Runs past the 30 s limit, so that a second closing would show up in the list.
  vi.advanceTimersByTime(60_000)
  expect(closings).toEqual([closedAt])
})

it('opens nothing without a record, and reads no markup in a name', () => {
  const pages: string[] = []
  function openSplash({ address }: { address: string }) {
    pages.push(decodeURIComponent(address))
    return { close() {} }
  }
  expect(showSplash({ openSplash }, null, '标签', '')).toBeNull()
  showSplash({ openSplash }, SPLASH, '<b>甲&乙', '')
  expect(pages).toEqual([expect.stringContaining('>&lt;b&gt;甲&amp;乙</div>')])
})
