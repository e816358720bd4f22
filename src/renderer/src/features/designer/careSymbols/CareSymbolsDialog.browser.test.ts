/*
 * Checks the way from chosen symbols to a picture on the label: composing the strip, inserting it
 * through the dialog in a real browser, and refusing when there is no room or the template has
 * changed. The dialog tests share openDialog, which presses the given symbols one by one.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { button, openPanel } from '../panel/testing/openPanel'
import CareSymbolsDialog from './CareSymbolsDialog.vue'
import { composeCareSymbols } from './composeCareSymbols'
import { insertCareStrip } from './insertCareStrip'

async function openDialog(...symbols: string[]) {
  await page.viewport(1024, 700)
  const onInsert = vi.fn()
  const opened = openPanel([], () => h(CareSymbolsDialog, { onInsert }))
  for (const symbol of symbols) await button(symbol).click()
  return { ...opened, onInsert }
}

it('takes one symbol of each group, in the order of the groups', () => {
  const strip = composeCareSymbols(new Set(['E1', 'A4', 'A1', 'D3', 'Z9']), 'vertical')
  // A1 and A4 share a group, where A1 is listed first, and Z9 belongs to none. Three symbols
  // remain: 3 × 36 − 4 = 104 units.
  expect(strip).toMatchObject({ ids: ['A1', 'D3', 'E1'], width: 200, height: 104 })
})

it.each([
  { layout: '横排图标', width: 17.68, height: 5.44 },
  { layout: '竖排图标与说明', width: 41, height: 21.32 },
])('inserts $layout as a picture of $width × $height mm', async ({ layout, ...size }) => {
  // The second press on the last symbol takes it back, and two others share a group, so three
  // symbols remain. In a row they measure 104 × 0.17 = 17.68 mm. In the list, 41 mm of room over
  // 200 units gives a scale of 0.205, and 104 × 0.205 = 21.32 mm.
  const chosen = ['不可熨烫', '不可水洗', '最高洗涤温度 30℃', '平摊晾干', '常规干洗', '常规干洗']
  const { store, first, onInsert } = await openDialog(...chosen)
  await page.getByRole('radio', { name: layout }).click()
  await button('插入到模板').click()
  await expect.poll(() => onInsert).toHaveBeenCalledOnce()
  expect(first()).toMatchObject({ type: 'image', name: '水洗标图标', x: 2, y: 2, ...size })
  expect(first()?.image?.dataUrl).toMatch(/^data:image\/png/)
  expect(store.selectedIds).toEqual([first()?.id])
})

it('says so when the label has no room, and keeps the choice', async () => {
  const { project, elements } = await openDialog('不可漂白')
  // Margins of 2 mm on both sides use up the whole width, so the scale becomes 0.
  project.label = { ...project.label, width: 4 }
  await button('插入到模板').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('水洗标图标没能插入')
  await expect.element(button('不可漂白')).toHaveAttribute('aria-pressed', 'true')
  expect(elements()).toEqual([])
})

it('adds nothing to a template that became active meanwhile', async () => {
  const { store } = await openDialog()
  const strip = composeCareSymbols(new Set(['B1']), 'horizontal')
  // Not awaited yet, so that the template changes while the picture is still being made.
  const inserting = strip && insertCareStrip(strip, 'horizontal')
  store.createTemplate('另一个')
  expect(await inserting).toBe(false)
  expect(store.templates.flatMap(({ elements }) => elements)).toEqual([])
})
