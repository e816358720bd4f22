/*
 * Runs `watchPage` against real pages that are stuck, overloaded or stopped by a dialog, and
 * checks which changes it reports. Each test starts and stops a desktop of its own and passes a
 * shorter interval than the default, so that a hang shows quickly.
 */
import { once } from 'node:events'
import { expect, it, vi } from 'vitest'
import { watchPage } from './pageWatch'
import { devToolsOf, runInPage, startTestDesktop } from './testing/testDesktop'

it('reports a page that hangs, and its return', async () => {
  const desktop = await startTestDesktop()
  const window = await desktop.open('busy', 'text')
  await once(window, 'loaded')
  const report = vi.fn()
  // The first tick asks and the next three count as missed, so the report comes after about 200
  // ms, well within the second for which the page is blocked.
  watchPage(await devToolsOf(window), report, () => false, 50)

  await runInPage(window, 'for (const end = Date.now() + 1000; Date.now() < end; );')
  await vi.waitFor(() => expect(report.mock.calls).toEqual([['unresponsive'], ['responsive']]))
  await desktop.stop()
}, 60_000)

it('takes a page for alive that has more keys to take in than it can', async () => {
  const desktop = await startTestDesktop()
  const busy =
    'onkeydown = () => { for (const end = Date.now() + 30; Date.now() < end; ); taken++ }'
  const window = await desktop.open('scanned', `<script>let taken = 0; ${busy}</script>`)
  await once(window, 'loaded')
  const session = await devToolsOf(window)
  const report = vi.fn()
  // The keys take twice as long as its patience, and the page speaks up thrice as often.
  watchPage(session, report, () => false, 1000)
  // Sent together so that they pile up: 200 keys at 30 ms each take 6 seconds, against three
  // missed answers a second apart.
  const keys = Array.from({ length: 200 }, () =>
    session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: '1' }),
  )
  await Promise.all(keys)
  expect([await runInPage(window, 'taken'), report.mock.calls]).toEqual([200, []])
  await desktop.stop()
}, 60_000)

it("takes the time in the system's print dialog for no hang", async () => {
  const desktop = await startTestDesktop(['--disable-print-preview'])
  const window = await desktop.open('printing', 'text')
  await once(window, 'loaded')
  const { line } = await window.opened
  const session = await devToolsOf(window)
  // The timer lets the evaluation return before the dialog stops the page.
  await runInPage(window, 'setTimeout(() => print())')
  await vi.waitFor(() => expect(line.isPrintDialogOpen).toBe(true), 30_000)

  // A watch that knows nothing of the dialog, though more patient, shows that the page is stopped.
  const [unaware, aware] = [vi.fn(), vi.fn()]
  // Had it counted, this watch would have reported after about 80 ms, long before the other does
  // at about 400.
  watchPage(session, aware, () => line.isPrintDialogOpen, 20)
  watchPage(session, unaware, () => false, 100)
  await vi.waitFor(() => expect(unaware).toHaveBeenCalledWith('unresponsive'), 30_000)
  expect(aware).not.toHaveBeenCalled()
  await desktop.stop()
}, 90_000)
