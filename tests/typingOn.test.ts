import type { KeyInput, Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { elementOf, templateOf } from '@/features/designer/testing/elements'
import { scratchFolder } from '@/testing/scratchFolder'
import { enterDesigner, onLabel } from './harness/designer'
import { pressCtrl, projectInPage, shownFile } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { clickCell } from './harness/sheet'
import { useProgram } from './harness/useProgram'

const role = (name: string) => `[data-role="${name}"]`
const BESIDE = role('mini-preview')
const TEMPLATES = role('template-select')
const QUANTITIES = role('qty-column-select')
const PANEL_BUTTON = role('multi-template-trigger')

/** Clicks, then keys. */
const LOOKS: [clicked: string[], keys: KeyInput[]][] = [
  ...[TEMPLATES, QUANTITIES].flatMap((list): typeof LOOKS => [
    [[list], ['Escape']],
    [[list], ['ArrowDown', 'ArrowUp', 'Enter']],
    [[list, list], []],
    [[list, BESIDE], []],
  ]),
  [[TEMPLATES, QUANTITIES], ['Escape']],
  [[PANEL_BUTTON], ['Escape']],
  [[PANEL_BUTTON, PANEL_BUTTON], []],
  [[PANEL_BUTTON, BESIDE], []],
  [[PANEL_BUTTON, `${role('multi-template-panel')} footer :last-child`], []],
  [[role('auto-check-digit')], []],
  [[role('search-input')], ['Escape']],
  [[role('resize-template'), '[aria-modal="true"] h2'], ['Escape']],
]

/** A browser moves the focus while the button is down. */
const PRESS = { delay: 60 }
const FONT_SIZE =
  '::-p-xpath(//*[@data-role="property-panel"]//label[span[normalize-space()="字号"]]//input)'

/** Where a text can be typed. The row range and the designer are never shown together. */
const PLACES = {
  cell: { mode: null, press: (page: Page) => clickCell(page, 'A', 2) },
  search: { mode: null, press: (page: Page) => page.click(role('search-input'), PRESS) },
  range: { mode: 'control', press: (page: Page) => page.click(role('range-start'), PRESS) },
  label: {
    mode: 'design',
    async press(page: Page) {
      await page.mouse.click(...(await onLabel(page, [10, 10])), { ...PRESS, count: 2 })
    },
  },
  // The label's press has selected its text.
  fontSize: { mode: 'design', press: (page: Page) => page.click(FONT_SIZE, PRESS) },
} as const
const NAMES = ['cell', 'search', 'range', 'label', 'fontSize'] as const

async function textsIn(page: Page): Promise<Record<keyof typeof PLACES, unknown>> {
  const { sheet, printConfig, templates } = await projectInPage(page)
  const [element] = templates[0]?.elements ?? []
  return {
    cell: sheet.rows[0]?.cells[0],
    search: await page.$eval(role('search-input'), (field) => (field as HTMLInputElement).value),
    range: String(printConfig.rangeStart),
    fontSize: String(element?.text?.fontSize),
    label: element?.source.mode === 'static' && element.source.value,
  }
}

async function show(page: Page, mode: 'control' | 'design' | null): Promise<void> {
  if (!mode || (await page.$(`${role(`mode-${mode}`)}[aria-checked="true"]`))) return
  if (mode === 'design') await enterDesigner(page)
  else await page.click(role('mode-control'), PRESS)
}

async function openWith(names: string[], cells = ['1', '2', '3']) {
  const elements = [elementOf('1', 'text', [2, 2, 40, 40])]
  const templates = names.map((name) => ({ ...templateOf(elements), id: name, name }))
  const project = { templates, activeTemplateId: names[0] }
  const path = writeProject(scratchFolder(), '吊牌.bvkp', cells, project)
  const page = await useProgram({ files: [path] }).mainPage()
  await shownFile(page, '吊牌.bvkp')
  await page.click(role('mode-control'))
  return page
}

it('types on in the cells after a look into the control bar', async () => {
  const page = await openWith(['甲', '乙'])
  const typed: unknown[] = []
  for (const [clicked, keys] of LOOKS) {
    await clickCell(page, 'A', 2)
    for (const selector of clicked) await page.locator(selector).click()
    // At once, as fast hands do on a slow computer.
    const number = String(30 + typed.length)
    const next = [...keys, 'ArrowDown', ...number, 'Enter'] as KeyInput[]
    await Promise.all(next.map((key) => page.keyboard.press(key)))
    const { sheet, activeTemplateId, printConfig } = await projectInPage(page)
    typed.push([sheet.rows[1]?.cells[0], activeTemplateId, printConfig.qtyColumnKey])
  }
  expect(typed).toEqual(LOOKS.map((_, index) => [String(30 + index), '甲', null]))
})

it('keeps what was typed where it was typed, whatever is clicked next', async () => {
  const rows = Array.from({ length: 60 }, () => '')
  const page = await openWith(['甲'], rows)
  await page.click(role('range-rows'))
  const found: unknown[] = []
  const wanted: typeof found = []
  let number = 10
  for (const from of NAMES) {
    for (const to of NAMES.filter((name) => name !== from)) {
      await show(page, PLACES[from].mode ?? PLACES[to].mode)
      const texts = await textsIn(page)
      for (const name of [from, to]) {
        await show(page, PLACES[name].mode)
        await PLACES[name].press(page)
        await pressCtrl(page, 'a')
        const text = String(number++)
        await page.keyboard.type(text)
        texts[name] = text
      }
      await page.click(role('status-bar'), PRESS)
      wanted.push([from, to, texts])
      found.push([from, to, await textsIn(page)])
    }
  }
  expect(found).toEqual(wanted)
})

it('types on in the cells after a press that sends no click', async () => {
  const page = await openWith(['甲'])
  const grey = role('start-print')
  const presses = [
    () => page.click(grey, PRESS),
    () => page.click(role('status-bar'), { ...PRESS, button: 'right' }),
    () => page.tap(grey),
  ]
  for (const press of presses) {
    await clickCell(page, 'A', 2)
    await page.keyboard.type('7')
    await press()
    // A tap acts a moment after the finger has left.
    await page.waitForSelector('[data-awaits-typing]:focus')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.type('8')
    await page.keyboard.press('Enter')
    const { rows } = (await projectInPage(page)).sheet
    expect(rows.map(({ cells }) => cells[0])).toEqual(['7', '8', '3'])
    await clickCell(page, 'A', 3)
    await page.keyboard.press('Delete')
  }
})

it('chooses from a list only what its user sees', async () => {
  const page = await openWith(Array.from({ length: 30 }, (_, index) => `${index}`))
  const chosen = async () => (await projectInPage(page)).activeTemplateId
  const list = await (await page.$(TEMPLATES))?.boundingBox()
  if (!list) throw new Error('The list is not on the page')
  const below = list.y + list.height

  // A hurried click that slips.
  await page.mouse.move(list.x + 20, below - 3)
  await page.mouse.down()
  await page.mouse.move(list.x + 20, below + 60)
  await page.mouse.up()
  expect(await chosen()).toBe('0')
  await page.click(TEMPLATES)
  await page.waitForSelector('[role="listbox"]')
  await page.mouse.move(list.x + 20, below + 60)

  await page.keyboard.press('ArrowDown')
  await page.mouse.wheel({ deltaY: 5000 })
  const marked = await page.waitForFunction(() => {
    const entry = document.querySelector('.option.is-marked:hover')
    const last = entry?.parentElement?.lastElementChild
    if (!last) return false
    const { x, bottom } = last.getBoundingClientRect()
    return document.elementFromPoint(x + 9, bottom - 2) === last && entry.textContent.trim()
  })
  await page.keyboard.press('Enter')
  await page.waitForSelector('[role="listbox"]', { hidden: true })
  expect(await chosen()).toBe(await marked.jsonValue())
})
