import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { shownFile } from '../harness/mainWindow'
import { BROWSER, usePlainProgram } from './plainProgram'
import { boundsOf, click, eventually, iconSize, property, stackedWindows } from './realDesktop'
import { titleOf, useWindowManager, xdotool } from './realDesktop'

useWindowManager()

/** The browser's first calls come at once; `IDLE_SECONDS=60` waits for the late ones too. */
const IDLE_MS = 1000 * Number(process.env.IDLE_SECONDS ?? 5)

it.each([
  { start: 'first', saved: undefined, bounds: { x: 240, y: 90, width: 1440, height: 900 } },
  { start: 'later', saved: { x: 70, y: 60, width: 1100, height: 750 }, bounds: undefined },
])('the window of a $start start appears in its place', async ({ saved, bounds }) => {
  const program = await usePlainProgram({ settings: { windowState: { main: saved } } })
  const main = await eventually(() => stackedWindows()[0])
  const atFirst = boundsOf(main)
  await shownFile(await program.mainPage(), '未命名.bvkp')
  expect([atFirst, boundsOf(main)]).toEqual([saved ?? bounds, saved ?? bounds])
  expect(property(main, 'WM_CLASS')).toMatch(/"Velmora"$/)
  await expect.poll(() => iconSize(main)[0]).toBeGreaterThan(1)
})

it('a window whose page is late shows neither a path nor the browser’s icon', async () => {
  await usePlainProgram({
    // Within its sandbox the browser always has a zygote, and starts its pages without the prefix.
    browser: `${BROWSER} --no-sandbox --no-zygote --renderer-cmd-prefix="$(dirname "$0")/stall"`,
    commands: { stall: 'exec sleep 600' },
  })
  const main = await eventually(() => stackedWindows()[0])
  await expect.poll(() => titleOf(main)).toBe('Brenvik条码标签打印')
  await expect.poll(() => iconSize(main)).toEqual([1, 1])
})

it('the browser’s keys and buttons do nothing, and the page still gets them', async () => {
  const page = await (await usePlainProgram()).mainPage()
  await shownFile(page, '未命名.bvkp')
  const [main = ''] = stackedWindows()
  const before = boundsOf(main)
  const keys = await page.evaluateHandle(() => {
    const pressed: string[] = []
    addEventListener('keydown', ({ key }) => key !== 'Control' && pressed.push(key))
    return pressed
  })
  for (const button of [8, 9]) click({ x: before.x + 700, y: before.y + 500 }, button)
  xdotool('key', 'XF86Back', 'XF86Reload', 'ctrl+KP_Add', 'ctrl+equal', 'ctrl+minus', 'F11', 'F9')
  await page.waitForFunction((pressed) => pressed.includes('F9'), {}, keys)
  expect(await keys.jsonValue()).toEqual([
    'BrowserBack',
    'BrowserRefresh',
    '+',
    '=',
    '-',
    'F11',
    'F9',
  ])

  const takesLink = await page.evaluate(() => {
    const dataTransfer = new DataTransfer()
    dataTransfer.setData('text/uri-list', 'http://127.0.0.1/')
    return document.body.dispatchEvent(
      new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }),
    )
  })
  expect(takesLink).toBe(false)

  // What some keyboards ask of the browser itself.
  const session = await page.createCDPSession()
  await session.send('Page.enable')
  const refused = new Promise((resolve) => session.once('Page.javascriptDialogClosed', resolve))
  session.send('Page.reload').catch(() => {})
  expect(await refused).toMatchObject({ result: false })

  expect(await page.evaluate(() => [devicePixelRatio, history.length])).toEqual([1, 1])
  expect([stackedWindows(), boundsOf(main)]).toEqual([[main], before])
})

it('left alone, it calls nobody and looks up no name', { timeout: IDLE_MS + 90_000 }, async () => {
  const trace = join(scratchFolder(), 'calls')
  const through = ['strace', '-fyy', '--seccomp-bpf', '-e', 'connect,sendto,sendmmsg', '-o', trace]
  await usePlainProgram({ through, browser: BROWSER })
  await eventually(() => stackedWindows().some((window) => titleOf(window).includes('未命名')))
  await delay(IDLE_MS)
  const calls = readFileSync(trace, 'utf8').split('\n')
  expect(calls.some((call) => call.includes('X11-unix'))).toBe(true)
  expect(calls.filter(reachesOut)).toEqual([])
})

it('a browser that keeps starting itself anew ends in a box that says what to do', async () => {
  const notes = scratchFolder()
  const program = await usePlainProgram({
    browser: `echo >> '${notes}/starts'`,
    commands: { zenity: `echo "$@" > '${notes}/box'` },
  })
  expect(await program.ended).toBe(1)
  expect(readFileSync(join(notes, 'starts'), 'utf8')).toHaveLength(5)
  expect(readFileSync(join(notes, 'box'), 'utf8')).toContain('浏览器没有打开窗口。请重启电脑后再试')
})

function reachesOut(call: string): boolean {
  // To connect a datagram socket sends nothing: so the browser learns whether IPv6 has a route.
  if (/connect\(\d+<UDPv6.*htons\(443\)/.test(call)) return false
  const isLocal = call.includes('inet_addr("127.0.0.1")') && !call.includes('htons(53)')
  return /<(UDP|TCP)|AF_INET/.test(call) && !isLocal && !call.includes('->127.0.0.1:631')
}
