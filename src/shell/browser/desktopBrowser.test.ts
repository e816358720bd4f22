/*
 * Drives a real browser and checks how its windows close, navigate, crash, take titles and pass on
 * the focus. Nearly all tests share one desktop, so windows and recorded events of one test can
 * still be there in the next. A test typically opens a window, waits for its 'loaded' event and
 * then acts through the window's methods or a DevTools session to the same page. Listeners are
 * attached before the step that sets off their event, or the event could be missed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { browserPid } from './testing/browserPid'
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

  // Refuses a single time, so the close() further down meets no objection.
  window.once('closing', ({ refuse }) => refuse())
  const answered = once(page, 'Page.javascriptDialogClosed')
  // As a click on the window's own button does.
  void page.send('Page.close')
  await answered
  // The page still answers, so the refused close has left it open.
  expect(await runInPage(window, 'document.title')).toBe('close')

  const closed = once(window, 'closed')
  window.close()
  await closed
  expect(window.isDestroyed()).toBe(true)
})

it('shows its page however often Escape has stopped that', async () => {
  // Eighty presses 20 ms apart last about 1.6 seconds, to overlap with the loading of the long
  // page below.
  const keys = spawn('xdotool', ['key', '--delay', '20', ...Array<string>(80).fill('Escape')])
  const window = await desktop.open('stopped', '<p>text'.repeat(20_000))
  // Listens before waiting for the keys, since the page may be there before the last press.
  const loaded = once(window, 'loaded')
  await once(keys, 'exit')
  await loaded
  window.destroy()
})

it('keeps the page where it belongs', async () => {
  const asked: string[] = []
  const window = await desktop.open(
    'stay',
    `<a href="elsewhere.html" target="_blank">other</a><script>const opened = window.open('elsewhere.html')</script>`,
    {
      isNavigationAllowed(url) {
        // Keeps only the last part of the address, which is enough to tell the two pages apart.
        asked.push(url.split('/').at(-1) ?? '')
        return url.endsWith('stay.html')
      },
    },
  )
  const closing = vi.fn()
  window.on('closing', closing)
  await once(window, 'loaded')
  const page = await devToolsOf(window)

  // The closing of the dialog shows that the browser has settled the navigation; only then is it
  // worth looking at which page is there.
  const refused = once(page, 'Page.javascriptDialogClosed')
  await runInPage(window, `document.querySelector('a').click(); location.href = 'elsewhere.html'`)
  await refused
  expect(await runInPage(window, '[document.title, opened]')).toEqual(['stay', null])
  const pressF5 = `document.dispatchEvent(new KeyboardEvent('keydown', { key: 'F5', cancelable: true }))`
  // dispatchEvent returns false when a listener has prevented the default, so the page has
  // swallowed the key.
  expect(await runInPage(window, pressF5)).toBe(false)
  const reloaded = once(window, 'loaded')
  await runInPage(window, 'location.reload()')
  await reloaded
  // The link, window.open and location.href all name elsewhere.html, yet just one question about
  // it is expected. The second entry comes from the reload.
  expect(asked).toEqual(['elsewhere.html', 'stay.html'])
  // Neither a refused navigation nor a reload may pass for an attempt to close the window.
  expect(closing).not.toHaveBeenCalled()
})

it('says that a page goes as soon as its reload is allowed, not when the next one is there', async () => {
  const window = await desktop.open('reload', 'text')
  await once(window, 'loaded')
  const steps: string[] = []
  window.once('unloaded', () => steps.push('unloaded'))
  const page = await devToolsOf(window)
  // The dialog closes when the page is allowed to leave, so 'unloaded' has to be recorded before
  // this.
  page.once('Page.javascriptDialogClosed', () => steps.push('let go'))

  const reloaded = once(window, 'loaded')
  await runInPage(window, 'location.reload()')
  await reloaded
  expect(steps).toEqual(['unloaded', 'let go'])
})

it('reports a page that has crashed and brings it back in the same window', async () => {
  const window = await desktop.open('crash', 'text')
  await once(window, 'loaded')
  // This promise never settles, so the evaluation is still pending when the page crashes and has
  // to be rejected by the crash itself.
  const waiting = runInPage(window, 'new Promise(() => {})')
  const gone = once(window, 'pageGone')
  const page = await devToolsOf(window)
  void page.send('Page.crash')

  await expect(waiting).rejects.toThrow('crashed')
  expect(await gone).toEqual([{ reason: 'crashed', exitCode: expect.any(Number) }])
  // Until somebody reloads, the window holds an empty page that still bears the title.
  const isBlank = `document.title === 'crash' && document.body.innerText === ''`
  await vi.waitFor(async () => expect(await runInPage(window, isBlank)).toBe(true), 10_000)

  const loaded = once(window, 'loaded')
  window.reload()
  await loaded
  const shown = '[typeof api, document.title, document.body.innerText]'
  expect(await runInPage(window, shown)).toEqual(['object', 'crash', 'text'])
})

it('brings a watched window back after the whole browser has crashed', async () => {
  const watched = await desktop.open('watched', 'text')
  const other = await desktop.open('other', 'text')
  await Promise.all([once(watched, 'loaded'), once(other, 'loaded')])
  const givenUp = await desktop.open('givenUp', 'text')
  await once(givenUp, 'loaded')
  // Destroying the window from within its own 'pageGone' has to end it at once, as there is no
  // browser left to confirm the close.
  givenUp.on('pageGone', () => givenUp.destroy())
  // A listener for 'pageGone' is what makes a window watched. The first once() therefore also
  // keeps its window from being given up, while the second window has no such listener and closes.
  const ends = Promise.all([
    once(watched, 'pageGone'),
    once(other, 'closed'),
    once(givenUp, 'closed'),
  ])
  process.kill(browserPid(desktop.profileFolder), 'SIGKILL')
  await ends

  const loaded = once(watched, 'loaded')
  // The old page died with the browser, so this opens a new target instead of reloading.
  watched.reload()
  await loaded
  expect(await runInPage(watched, 'document.title')).toBe('watched')
})

it('keeps the title that the program gives, and edits where the user types', async () => {
  const html = '<input value="吊牌"><script>setTimeout(() => (document.title = "page"))</script>'
  const window = await desktop.open('title', html)
  await once(window, 'loaded')
  window.setTitle('工程 *')
  // The title travels by the page's line, which a script of the test can overtake.
  await vi.waitFor(
    async () => expect(await runInPage(window, 'document.title')).toBe('工程 *'),
    10_000,
  )
  // The page's own title must be overruled again, and the selection gives the cut something to
  // take.
  await runInPage(window, `document.title = 'mine'; document.querySelector('input').select()`)
  window.edit('cut')
  // edit() returns before the browser has cut anything, so this looks once per frame until the
  // field is empty and then reports the title.
  const cut = `new Promise((resolve) => {
    const look = () => document.querySelector('input').value ? requestAnimationFrame(look) : resolve(document.title)
    look()
  })`
  expect(await runInPage(window, cut)).toBe('工程 *')
  const { clipboard } = desktop.browser
  expect(await clipboard.readText()).toBe('吊牌')
  await clipboard.clear()
  expect(await clipboard.readText()).toBe('')
})

it('waits for no program that hangs with the clipboard', async () => {
  const window = await desktop.open('clipboard', 'text')
  await once(window, 'loaded')
  // Stands for a clipboard whose owner never answers. The void keeps the assigned function out of
  // the result.
  await runInPage(window, 'void (Clipboard.prototype.readText = () => new Promise(() => {}))')
  window.focus()
  // The clipboard works through the front window, so the changed page has to be that one before
  // the text is read.
  await vi.waitFor(() => expect(desktop.browser.frontWindow()).toBe(window), 10_000)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  // The expectation is attached before the clock moves, so the rejection finds a handler.
  const refused = expect(desktop.browser.clipboard.readText()).rejects.toThrow('no answer')
  // readText() sets its timer only after it has waited for the front page. The async variant lets
  // such promises run, and 10,000 ms then just reaches the limit.
  await vi.advanceTimersByTimeAsync(10_000)
  await refused
})

it('opens further windows and tells their focus in order', async () => {
  const first = await desktop.open('first', 'text')
  await vi.waitFor(() => expect(desktop.events.at(-1)).toBe('first gained'), 10_000)
  // Drops what earlier tests have recorded, so the exact comparisons below see only this test's
  // events.
  desktop.events.length = 0
  await desktop.open('second', 'text')
  const steps = ['first lost', 'second gained', 'second lost', 'first gained']
  await vi.waitFor(() => expect(desktop.events).toEqual(steps.slice(0, 2)), 10_000)
  first.focus()
  await vi.waitFor(() => expect(desktop.events).toEqual(steps), 10_000)

  // Windows that earlier tests left open have to go too, or the last one would never be reported
  // closed.
  for (const window of desktop.browser.windows()) window.close()
  await vi.waitFor(() => expect(desktop.events.at(-1)).toBe('all closed'), 10_000)
  expect(desktop.events.filter((event) => event === 'all closed')).toHaveLength(1)
})

it.skipIf(process.platform === 'win32')(
  'closes a window also when the whole browser hangs',
  async () => {
    // A stopped browser can serve no other test, so this one gets its own desktop.
    const hung = await startTestDesktop()
    onTestFinished(hung.stop)
    const window = await hung.open('hung', 'text')
    await once(window, 'loaded')
    // The stopped process lives on but confirms no close, so only the time limit can end the wait.
    process.kill(browserPid(hung.profileFolder), 'SIGSTOP')
    // closeTarget() also clears its timer, so both functions must belong to the same fake clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const closed = once(window, 'closed')
    window.destroy()
    await vi.advanceTimersByTimeAsync(5000)
    await closed
    expect(hung.events).toContain('all closed')
  },
)
