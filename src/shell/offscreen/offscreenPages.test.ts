/*
 * Runs real headless browsers in a temporary folder to check painting, the counting of open pages
 * and the recovery from a lost browser. The last test builds a HeadlessPage on a browser of its
 * own, so that it can count the closings itself; the others go through OffscreenPages, which
 * shares a browser among pages of one scale. The folder is removed once, after the last test.
 */
import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { browserPid } from '../browser/testing/browserPid'
import type { Painting } from '../desktopShell'
import { HeadlessBrowser } from './headlessBrowser'
import { HeadlessPage } from './headlessPage'
import { OffscreenPages } from './offscreenPages'

const SLOW_MS = 60_000
const LONGEST_ANSWER_MS = 300_000
/** Printers of 203 dpi have 8 dots a millimetre. */
const SCALE = (8 * 25.4) / 96

let folder: string
beforeAll(() => void (folder = mkdtempSync(join(tmpdir(), 'offscreen-'))))
afterEach(() => void vi.useRealTimers())
afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))

function writePage(name: string, body: string): string {
  const path = join(folder, `${name}.html`)
  writeFileSync(path, `<!doctype html><style>body{margin:0}</style><body>${body}</body>`)
  return path
}

/** One character a dot. */
function rowOf({ pixels, width }: Painting, y: number, columns: number): string {
  // Four bytes a dot, of which the first is enough for black and white: in a picture 21 dots wide,
  // dot 2 of row 7 starts at (7 * 21 + 2) * 4 = 596.
  const dots = Array.from({ length: columns }, (_, x) => pixels[(y * width + x) * 4] ?? 0)
  return dots.map((level) => (level === 255 ? '.' : level === 0 ? '#' : '?')).join('')
}

it(
  'paints what lies on whole dots without blur, in one document after another',
  async () => {
    const ends: string[] = []
    const browsers = join(folder, 'browsers')
    const pages = new OffscreenPages(
      () => browsers,
      () => ends.push('all closed'),
    )
    const page = pages.openPage(SCALE)
    const other = pages.openPage(SCALE)
    await page.setSize({ width: 10, height: 10 })
    const bar = (leftMm: number) =>
      `<div style="position:absolute;left:${leftMm}mm;width:0.25mm;height:1mm;background:#000">`
    const rows: string[] = []
    // At 8 dots a millimetre the bar is 2 dots wide and starts at dot 2, then at dot 4. The second
    // load replaces the document in the page instead of navigating.
    for (const leftMm of [0.25, 0.5]) {
      await page.load(writePage(`bar-${leftMm}`, bar(leftMm)))
      rows.push(rowOf(await page.paint(), 7, 8))
    }
    expect(rows).toEqual(['..##....', '....##..'])

    const pending = page.run(() => new Promise(() => {}))
    page.destroy()
    await expect(pending).rejects.toThrow()
    // The other page still holds the shared browser, so nothing has been reported yet.
    expect([page.isDestroyed(), pages.isEmpty(), ends]).toEqual([true, false, []])
    other.destroy()
    expect(ends).toEqual(['all closed'])
    await pages.keepAlive(async () => expect(pages.isEmpty()).toBe(false))
    expect(ends).toEqual(['all closed', 'all closed'])
    await pages.end()
    // The end waits for the browsers but not for the removal of their profiles, so one folder may
    // still be there.
    expect(readdirSync(browsers).length).toBeLessThanOrEqual(1)
  },
  SLOW_MS,
)

it.each([
  { accident: 'dies', signal: 'SIGKILL' },
  { accident: 'hangs', signal: 'SIGSTOP' },
])(
  'a page whose browser $accident can be opened again',
  async ({ accident, signal }) => {
    const browsers = join(folder, accident)
    const pages = new OffscreenPages(
      () => browsers,
      () => {},
    )
    const lost = pages.openPage(1)
    await lost.run(() => 1)
    process.kill(browserPid(browsers), signal)
    // Timers made before this stay real, so it must come before the call whose waiting is to be
    // cut short. Only setInterval is replaced; setTimeout runs on as usual.
    vi.useFakeTimers({ toFake: ['setInterval'] })
    // The same scale is asked for again: it gets a new browser because the lost one is forgotten
    // before the waiting call fails.
    const answer = lost.run(() => 1).catch(() => pages.openPage(1).run(() => 'again'))
    vi.advanceTimersByTime(LONGEST_ANSWER_MS)
    expect(await answer).toBe('again')
    await pages.end()
  },
  SLOW_MS,
)

it(
  'a page that crashes fails whoever waits for it, and whoever asks later',
  async () => {
    const browser = new HeadlessBrowser(join(folder, 'crash'), 1, () => {})
    const target = await browser.openTarget()
    let closed = 0
    const page = new HeadlessPage(1, Promise.resolve(target), {
      closed: () => closed++,
      killBrowser: () => browser.kill(),
    })
    const pending = page.run(() => new Promise(() => {}))
    target.session.send('Page.crash').catch(() => {})
    await expect(pending).rejects.toThrow('crashed')
    await expect(page.paint()).rejects.toThrow()
    // The crash destroys the page, and its session may end after that, but the owner is told only
    // once.
    expect([page.isDestroyed(), closed]).toEqual([true, 1])
    browser.end()
    await browser.ended
  },
  SLOW_MS,
)
