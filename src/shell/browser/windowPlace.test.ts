import { once } from 'node:events'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { devToolsOf, startTestDesktop } from './testing/testDesktop'

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 })

/** A desktop inside the browser: unlike a bare virtual display it also maximises and minimises. */
const DESKTOP = ['--ozone-platform=headless', '--ozone-override-screen-size=1600,900']

let desktop: Awaited<ReturnType<typeof startTestDesktop>>
beforeAll(async () => {
  desktop = await startTestDesktop(DESKTOP)
})
afterAll(() => desktop.stop())

it('centres a window, follows it, and keeps its minimum and its normal bounds', async () => {
  const centred = { x: 400, y: 150, width: 800, height: 600 }
  const window = await desktop.open('place', 'text', { minimum: { width: 400, height: 300 } })
  await once(window, 'firstShown')
  expect(window.normalBounds()).toEqual(centred)

  const page = await devToolsOf(window)
  const { windowId, bounds } = await page.send('Browser.getWindowForTarget')
  expect(bounds).toMatchObject({ left: 400, top: 150, width: 800, height: 600 })
  // As the user's mouse does.
  const pulled = { left: 30, top: 20, width: 200, height: 500 }
  const moved = once(window, 'moved')
  await page.send('Browser.setWindowBounds', { windowId, bounds: pulled })
  await moved
  const kept = { x: 30, y: 20, width: 400, height: 500 }
  await vi.waitFor(() => expect(window.normalBounds()).toEqual(kept), 10_000)

  const states = { maximize: [true, false], minimize: [true, true], restore: [true, false] }
  for (const step of ['maximize', 'minimize', 'restore'] as const) {
    window[step]()
    const stateOf = () => [window.isMaximized(), window.isMinimized()]
    await vi.waitFor(() => expect(stateOf()).toEqual(states[step]), 10_000)
    expect(window.normalBounds()).toEqual(kept)
  }
})
