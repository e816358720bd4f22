import { once } from 'node:events'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { devToolsOf, runInPage, startTestDesktop } from './testing/testDesktop'

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 })

let desktop: Awaited<ReturnType<typeof startTestDesktop>>
beforeAll(async () => {
  desktop = await startTestDesktop()
})
afterAll(() => desktop.stop())

it('lets a user close a window only when nobody refuses', async () => {
  const window = await desktop.open('close', 'text')
  await once(window, 'loaded')
  const page = await devToolsOf(window)

  window.once('closing', ({ refuse }) => refuse())
  const answered = once(page, 'Page.javascriptDialogClosed')
  // As a click on the window's own button does.
  void page.send('Page.close')
  await answered
  expect(await runInPage(window, 'document.title')).toBe('close')

  const closed = once(window, 'closed')
  window.close()
  await closed
  expect(window.isDestroyed()).toBe(true)
})

it('keeps the page where it belongs', async () => {
  const asked: string[] = []
  const window = await desktop.open(
    'stay',
    `<a href="elsewhere.html" target="_blank">other</a><script>const opened = window.open('elsewhere.html')</script>`,
    {
      isNavigationAllowed(url) {
        asked.push(url.split('/').at(-1) ?? '')
        return url.endsWith('stay.html')
      },
    },
  )
  const closing = vi.fn()
  window.on('closing', closing)
  await once(window, 'loaded')
  const page = await devToolsOf(window)

  const refused = once(page, 'Page.javascriptDialogClosed')
  await runInPage(window, `document.querySelector('a').click(); location.href = 'elsewhere.html'`)
  await refused
  expect(await runInPage(window, '[document.title, opened]')).toEqual(['stay', null])
  const reloaded = once(window, 'loaded')
  await runInPage(window, 'location.reload()')
  await reloaded
  expect(asked).toEqual(['elsewhere.html', 'stay.html'])
  expect(closing).not.toHaveBeenCalled()
})

it('reports a page that has crashed and brings it back in the same window', async () => {
  const window = await desktop.open('crash', 'text')
  await once(window, 'loaded')
  const waiting = runInPage(window, 'new Promise(() => {})')
  const gone = once(window, 'pageGone')
  const page = await devToolsOf(window)
  void page.send('Page.crash')

  await expect(waiting).rejects.toThrow('crashed')
  expect(await gone).toEqual([{ reason: 'crashed', exitCode: expect.any(Number) }])
  const loaded = once(window, 'loaded')
  window.reload()
  await loaded
  expect(await runInPage(window, '[typeof api, document.title]')).toEqual(['object', 'crash'])
})

it('opens further windows and tells their focus in order', async () => {
  desktop.events.length = 0
  const first = await desktop.open('first', 'text')
  await once(first, 'firstShown')
  const second = await desktop.open('second', 'text')
  const steps = ['first gained', 'first lost', 'second gained']
  await vi.waitFor(() => expect(desktop.events).toEqual(steps), 10_000)
  first.focus()
  await vi.waitFor(
    () => expect(desktop.events).toEqual([...steps, 'second lost', 'first gained']),
    10_000,
  )

  for (const window of [first, second]) window.close()
  await vi.waitFor(() => expect(desktop.events.at(-1)).toBe('all closed'), 10_000)
  expect(desktop.events.filter((event) => event === 'all closed')).toHaveLength(1)
})
