import { once } from 'node:events'
import { expect, it, vi } from 'vitest'
import { watchPage } from './pageWatch'
import { devToolsOf, runInPage, startTestDesktop } from './testing/testDesktop'

it('reports a page that hangs, and its return', async () => {
  const desktop = await startTestDesktop()
  const window = await desktop.open('busy', 'text')
  await once(window, 'loaded')
  const report = vi.fn()
  watchPage(await devToolsOf(window), report, 50)

  await runInPage(window, 'for (const end = Date.now() + 1000; Date.now() < end; );')
  await vi.waitFor(() => expect(report.mock.calls).toEqual([['unresponsive'], ['responsive']]))
  await desktop.stop()
}, 60_000)
