import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { openPage } from '@main/services/testing/openPage'
import { useUiStore } from './uiStore'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  page = await openPage()
  setActivePinia(createPinia())
  vi.stubGlobal('innerHeight', 1080)
  vi.stubGlobal('window', globalThis)
  return () => {
    vi.unstubAllGlobals()
    page.end()
  }
})

const MODE = 'preferences.upperPaneMode'

it('remembers its mode, but not that a lock took it away', async () => {
  const ui = useUiStore()
  ui.setMode('design')
  await expect.poll(() => page.settings.get(MODE)).toBe('design')
  ui.setDesignLocked(true)
  ui.setMode('design')
  expect([ui.mode, page.settings.get(MODE)]).toEqual(['control', 'design'])
  await ui.load()
  expect(ui.mode).toBe('control')
  ui.setDesignLocked(false)
  await ui.load()
  expect(ui.mode).toBe('design')
})

it.each([
  { control: undefined, design: undefined, heights: { control: 210, design: 648 } },
  { control: 100, design: 455.5, heights: { control: 180, design: 456 } },
  { control: '300', design: 100, heights: { control: 210, design: 400 } },
])('loads the heights $control and $design as $heights', async ({ control, design, heights }) => {
  page.settings.set('splitRatio', { control, design })
  const ui = useUiStore()
  await ui.load()
  expect(ui.upperHeights).toEqual(heights)
})

it('keeps a height for each mode, never below its least', async () => {
  const ui = useUiStore()
  ui.setUpperHeight(120)
  ui.setMode('design')
  ui.setUpperHeight(455.4)
  expect([ui.upperHeights, ui.upperHeight]).toEqual([{ control: 180, design: 455 }, 455])
  await expect.poll(() => page.settings.get('splitRatio')).toEqual({ control: 180, design: 455 })
})
