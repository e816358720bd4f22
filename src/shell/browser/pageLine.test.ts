/*
 * Sends requests, answers and events between pages and the shell of one running test desktop, and
 * checks that values, order and endings survive the trip. The handler set up before the tests
 * gives back its first argument, so a page can compare what returns with what it sent, while
 * `received` keeps the arguments as the shell saw them. Both are shared by the tests, which run
 * one after another, so a check of `received` has to skip the entries that were there before.
 */
import { once } from 'node:events'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { devToolsOf, runInPage, startTestDesktop } from './testing/testDesktop'

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 })

const BYTES = 30 * 2 ** 20
/** Characters that take seconds to leave the page. */
const LONGER_THAN_A_RELOAD = 200_000_000
/**
 * 17 UTF-16 units a line make 340,000, well over the 100,000 from which a request is fetched in
 * pieces. Quotes, line breaks, Chinese and a surrogate pair would show a mistake in escaping or
 * encoding.
 */
const LONG_TEXT = '{"name":"标签 𝄞"}\n'.repeat(20_000)

let desktop: Awaited<ReturnType<typeof startTestDesktop>>
const received: unknown[][] = []
beforeAll(async () => {
  desktop = await startTestDesktop()
  desktop.browser.serveRequests(async ({ isTopFrame }, channel, args) => {
    // Thrown before the push, so calls from inner frames leave no entry in `received`.
    if (!isTopFrame) throw new Error('只答应主页面')
    received.push(args)
    return channel === 'bytes' ? { data: new Uint8Array(BYTES).fill(7) } : args[0]
  })
})
afterAll(() => desktop.stop())

it('carries every value as it is', async () => {
  const window = await desktop.open('values', '')
  await once(window, 'loaded')
  const answers = await runInPage(
    window,
    `(async () => {
      const echo = (...args) => api.request('echo', args)
      const { data } = await api.request('bytes', [])
      const text = ${JSON.stringify(LONG_TEXT)}
      return {
        absent: (await echo(undefined, null, { gone: undefined })) === undefined,
        null: await echo(null),
        bytes: data instanceof Uint8Array && [data.length, data[0], data.at(-1)],
        text: (await echo(text)) === text,
        small: Object.values(await echo(new Uint8Array([1, 255]))),
      }
    })()`,
  )
  expect(answers).toEqual({
    absent: true,
    null: null,
    bytes: [BYTES, 7, 7],
    text: true,
    small: [1, 255],
  })
  // Skips the `bytes` request, whose arguments are empty, and so needs this test to run first. The
  // strict comparison tells `{}` from `{ gone: undefined }`: a key without a value is lost on the
  // way, an argument without one is not.
  expect(received.slice(1)).toStrictEqual([
    [undefined, null, {}],
    [null],
    [LONG_TEXT],
    [new Uint8Array([1, 255])],
  ])
})

it('answers with long texts as they are, wherever they stand', async () => {
  const window = await desktop.open('longAnswers', '')
  await once(window, 'loaded')
  // A decoder may swallow a byte order mark at the beginning, and UTF-8 has no form for half a
  // surrogate pair. JSON writes the lone half as an escape, so a replacement character in its
  // place would make the two strings differ.
  const isSame = `(async () => {
    const text = ${JSON.stringify(LONG_TEXT)}
    const sent = { data: { marked: '\\ufeff' + text, half: text + '\\ud834' }, list: [text], short: 1 }
    return JSON.stringify(await api.request('echo', [sent])) === JSON.stringify(sent)
  })()`
  expect(await runInPage(window, isSame)).toBe(true)
})

it('is there before any page script on every load, and hides the browser’s own line', async () => {
  // Looking through descriptors calls no getter. That matters because the way back which
  // `openLine` leaves on the window deletes itself when it is first read.
  const script = `<script>
    const first = typeof api
    const lines = Object.values(Object.getOwnPropertyDescriptors(window))
      .filter(({ value }) => typeof value === 'function' && /native code/.test(value) && value.name.startsWith('line'))
  </script>`
  const window = await desktop.open('loads', script)
  for (let load = 0; load < 3; load++) {
    await once(window, 'loaded')
    expect(await runInPage(window, '[first, lines.length]')).toEqual(['object', 0])
    window.reload()
  }
})

it('tells the handler of an inner frame, and the page exactly what the handler said', async () => {
  const inner = `<script>
    api.request('echo', [1]).then(() => 'served', (error) => error.message).then((text) => parent.postMessage(text, '*'))
  </script>`
  // The parent listens before the frame is parsed, so the frame's message cannot come too early.
  // The quotes are escaped because the script stands inside an attribute.
  const window = await desktop.open(
    'frames',
    `<script>const answer = new Promise((resolve) => addEventListener('message', (event) => resolve(event.data)))</script>
    <iframe srcdoc="${inner.replaceAll('"', '&quot;')}"></iframe>`,
  )
  await once(window, 'loaded')
  expect(await runInPage(window, 'answer')).toBe('只答应主页面')
})

it('delivers events in their order, long ones too, and drops those to a page that is gone', async () => {
  const window = await desktop.open(
    'events',
    `<script>const heard = []; api.listen('event', (payload) => heard.push(payload.length ?? payload))</script>`,
  )
  // Sent before the page has loaded, and absent from the list expected below.
  window.send('event', 'too early')
  await once(window, 'loaded')
  for (const payload of [1, LONG_TEXT, 2]) window.send('event', payload)
  const all = `new Promise((resolve) => api.listen('last', () => resolve(heard)))`
  // Not awaited yet, since it resolves only on `last`. The empty evaluation after it returns once
  // the page has run this one, so the listener is in place before `last` is sent.
  const heard = runInPage(window, all)
  await runInPage(window, '0')
  window.send('last')
  expect(await heard).toEqual([1, LONG_TEXT.length, 2])
})

it('gives an event to the listeners behind one that throws', async () => {
  const script = `let heard = 0
    api.listen('event', () => { throw new Error('broken') })
    api.listen('event', (payload) => { heard = payload })`
  const window = await desktop.open('throwing', `<script>${script}</script>`)
  await once(window, 'loaded')
  const heard = runInPage(window, `new Promise((done) => api.listen('last', () => done(heard)))`)
  await runInPage(window, '0')
  window.send('event', 7)
  window.send('last')
  expect(await heard).toBe(7)
})

it('takes long requests in their order and as they are, and no half of one', async () => {
  const window = await desktop.open('long', '')
  await once(window, 'loaded')
  const before = received.length
  // Some of the pieces in which it leaves the page end between the two halves of a note.
  const long = '𝄞标'.repeat(100_000) + '\ud834'
  // Covers both ways of being long: the second request has long arguments at positions 1 and 3
  // beside a real null, the fourth hides its text inside an object. Each `long` has 300,001 units,
  // three to a repeat, so the first piece of 100,000 ends inside a 𝄞.
  const requests = [[1], [null, long, 2, `${long}3`], [4], [{ cells: [long] }], [5]]
  // All five start at once, without waiting for answers, so a short request could overtake a long
  // one if the shell did not keep their order.
  const all = `${JSON.stringify(requests)}.map((args) => api.request('echo', args))`
  expect(await runInPage(window, `Promise.all(${all}).then(({ length }) => length)`)).toBe(5)
  // Compared here: a report of what differs would be as long as the texts.
  expect(isDeepStrictEqual(received.slice(before), requests)).toBe(true)

  // `void` lets the evaluation return at once, so the reload comes while the 2,000 pieces are
  // still being fetched.
  await runInPage(window, `void api.request('echo', ['x'.repeat(${LONGER_THAN_A_RELOAD})])`)
  window.reload()
  await once(window, 'loaded')
  await runInPage(window, `api.request('echo', ['after'])`)
  // Cut to nine characters, so that a failure does not print the whole text.
  expect(
    received.slice(before + requests.length).map(([text]) => String(text).slice(0, 9)),
  ).toEqual(['after'])
})

it('takes a long request to its end though the user closes the window', async () => {
  const window = await desktop.open('closed', '')
  await once(window, 'loaded')
  const closed = once(window, 'closed')
  const length = 20_000_000
  await runInPage(window, `void api.request('echo', ['x'.repeat(${length})])`)
  void (await devToolsOf(window)).send('Page.close')
  await closed
  expect(received.at(-1)?.map((text) => String(text).length)).toEqual([length])
})

it('stays open when the long request that was on its way is a reason to', async () => {
  const window = await desktop.open('held', '')
  await once(window, 'loaded')
  const before = received.length
  const outcome = new Promise((resolve) => {
    window.once('closed', () => resolve('closed'))
    // Refuses only once the request has arrived. Were the window asked earlier, nothing would hold
    // it and the outcome would be `closed`.
    window.on('closing', (attempt) => {
      if (received.length === before) return
      attempt.refuse()
      resolve('held')
    })
  })
  await runInPage(window, `void api.request('echo', ['x'.repeat(20_000_000)])`)
  void (await devToolsOf(window)).send('Page.close')
  expect(await outcome).toBe('held')
  expect(await runInPage(window, `api.request('echo', ['still here'])`)).toBe('still here')
})

it('answers with long texts when the disk takes no more files', async () => {
  const window = await desktop.open('full', '')
  await once(window, 'loaded')
  const messages = join(desktop.profileFolder, 'messages')
  // Without the folder no text can be written there as a file, yet the answer has to arrive whole.
  // It is made again at the end because the desktop is shared.
  await rm(messages, { recursive: true })
  const answer = `api.request('echo', [${JSON.stringify(LONG_TEXT)}]).then((text) => text.length)`
  expect(await runInPage(window, answer)).toBe(LONG_TEXT.length)
  await mkdir(messages)
})
