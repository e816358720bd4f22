import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import type { LabelElement, Template } from '@/core/document/records'
import { boundTo, elementOf, PASSWORD_LOCK, templateOf } from '@/features/designer/testing/elements'
import { scratchFolder } from '@/testing/scratchFolder'
import {
  chooseInList,
  clickLabel,
  collectErrors,
  drag,
  elementsInPage,
  enterDesigner,
  holdAndMove,
  openPanelTab,
} from './harness/designer'
import { pressCtrl, projectInPage, shownFile, statusNotice } from './harness/mainWindow'
import { clickMenuEntry, clickToolbarButton } from './harness/menus'
import { readProject, writeProject } from './harness/projectFiles'
import { clickCell, dropFile } from './harness/sheet'
import { useProgram } from './harness/useProgram'
import { scanPicture } from './printing/scanner'

const PANEL = '[data-role="property-panel"]'
const PATIENTLY = { timeout: 20_000 }
const near = (mm: number) => expect.closeTo(mm, 0)

function projectWith(folder: string, elements: LabelElement[], more?: Partial<Template>): string {
  const templates = [templateOf(elements, more)]
  return writeProject(folder, '吊牌.bvkp', ['YR-1'], { templates, activeTemplateId: 'template' })
}

async function openInDesigner(path: string) {
  const program = useProgram({ files: [path] })
  const page = await program.mainPage()
  const errors = collectErrors(page)
  await shownFile(page, '吊牌.bvkp')
  await enterDesigner(page)
  return { program, page, errors }
}

/** What a scanner reads on the screen. */
async function scanCanvas(page: Page): Promise<string[]> {
  const workspace = await page.$('[data-role="canvas-workspace"]')
  const picture = await workspace?.screenshot({ captureBeyondViewport: false })
  return picture ? (await scanPicture(picture)).toSorted() : []
}

async function typeThroughInputMethod(page: Page, letters: string, chosen: string) {
  const session = await page.createCDPSession()
  const caret = { selectionStart: letters.length, selectionEnd: letters.length }
  await session.send('Input.imeSetComposition', { text: letters, ...caret })
  await session.send('Input.insertText', { text: chosen })
}

it('draws a label for an imported sheet, step by step there and back', async () => {
  const folder = scratchFolder()
  const table = join(folder, '订单.csv')
  writeFileSync(table, '品名,款号\n羽绒服,YR-1\n卫裤,KD-7\n')
  const program = useProgram()
  const page = await program.mainPage()
  const errors = collectErrors(page)
  await shownFile(page, '未命名.bvkp')
  await dropFile(page, table)
  await page.locator('[data-role="import-start"]').click()
  await page.locator('[data-role="import-report-dialog"] ::-p-text(知道了)').click()
  await enterDesigner(page)

  const states = [await elementsInPage(page)]
  async function step(gesture: () => Promise<unknown>): Promise<void> {
    await gesture()
    states.push(await elementsInPage(page))
    expect(states.at(-1)).not.toEqual(states.at(-2))
  }
  async function draw(tool: string, from: [number, number], to: [number, number]) {
    await page.click(`[data-tool="${tool}"]`)
    await step(() => drag(page, from, to))
  }
  const bind = (column: string) =>
    step(() => chooseInList(page, '[data-role="source-column"]', column))
  const prefix = () => step(() => page.locator(`${PANEL} [aria-label="前缀"]`).fill('P-'))

  await step(() => drag(page, '[data-tool="text"]', [22, 8]))
  await step(async () => {
    await typeThroughInputMethod(page, 'hegezheng', '合格证')
    await page.keyboard.press('Tab')
  })
  await openPanelTab(page, '数据源')
  await draw('field', [5, 15], [35, 22])
  await bind('品名')
  await draw('barcode', [4, 30], [41, 44])
  await step(() => page.click(`${PANEL} button::-p-text(绑定数据列)`))
  await draw('qrcode', [5, 48], [23, 68])
  // In turn: quick edits of one element's source would count as one step.
  for (const edit of [() => bind('款号'), prefix]) {
    for (const y of [37, 55]) {
      await clickLabel(page, [10, y])
      await edit()
    }
  }
  await draw('rect', [10, 75], [25, 85])
  await step(() => drag(page, [15, 80], [20, 83]))
  await step(() => drag(page, '[data-handle="se"]', [38, 92]))
  await draw('line', [8, 95], [33, 96])
  await drag(page, [-5, 72], [44, 99])
  await step(() => page.click('[aria-label="元素左对齐"]'))

  const drawn = await elementsInPage(page)
  const code = { source: { mode: 'column', columnKey: 'B', prefix: 'P-' } }
  expect(drawn).toMatchObject([
    { type: 'text', source: { value: '合格证' } },
    { type: 'field', source: { columnKey: 'A', columnName: '品名' } },
    { type: 'barcode', ...code },
    { type: 'qrcode', ...code, width: near(18), height: near(18) },
    { type: 'rect', x: drawn[5]?.x, y: near(78), width: near(23), height: near(14) },
    { type: 'line', x: near(8), height: 0.2 },
  ])

  await page.click('[data-role="preview-real-data"]')
  await page.click('[data-role="zoom-in"]')
  await page.click('[data-role="zoom-in"]')
  await expect.poll(() => scanCanvas(page), PATIENTLY).toEqual(['YR-1', 'YR-1'])
  await clickCell(page, 'A', 3)
  await expect.poll(() => scanCanvas(page), PATIENTLY).toEqual(['KD-7', 'KD-7'])

  await clickLabel(page, [-20, 50])
  const [template] = (await projectInPage(page)).templates
  for (const state of states.toReversed().slice(1)) {
    await pressCtrl(page, 'z')
    expect(await elementsInPage(page)).toEqual(state)
  }
  for (const _state of states.slice(1)) await pressCtrl(page, 'y')
  expect((await projectInPage(page)).templates).toEqual([template])

  const path = join(folder, '吊牌.bvkp')
  await pressCtrl(page, 's')
  ;(await program.dialogs.next()).pick(path)
  await shownFile(page, '吊牌.bvkp')
  expect(errors).toEqual([])
  await program.stop()
  const again = await openInDesigner(path)
  // A file spells out the symbology that a new barcode leaves open.
  const spelled = drawn.map((one) =>
    one.barcode ? { ...one, barcode: { ...one.barcode, symbology: 'code128' } } : one,
  )
  expect(await elementsInPage(again.page)).toEqual(spelled)
}, 120_000)

it('counts the text in the inline editor as part of the project', async () => {
  const folder = scratchFolder()
  const path = projectWith(folder, [elementOf('A', 'text', [5, 5, 30, 8])])
  const { program, page } = await openInDesigner(path)
  const savedText = () => readProject(path).templates[0]?.elements[0]?.source
  async function append(letter: string): Promise<void> {
    await clickLabel(page, [10, 8], 2)
    await page.keyboard.type(letter)
  }
  // The editor stays open behind a save.
  async function leaveEditor(): Promise<void> {
    await page.keyboard.press('Tab')
    await shownFile(page, '吊牌.bvkp')
  }

  await append('B')
  await clickMenuEntry(page, 'saveProject')
  await expect.poll(savedText, PATIENTLY).toMatchObject({ value: 'AB' })
  await leaveEditor()

  await append('C')
  await pressCtrl(page, '1')
  await shownFile(page, '吊牌.bvkp *')
  await pressCtrl(page, 's')
  await shownFile(page, '吊牌.bvkp')
  await enterDesigner(page)

  await append('D')
  await pressCtrl(page, 's')
  await expect.poll(savedText, PATIENTLY).toMatchObject({ value: 'ABCD' })
  await leaveEditor()

  await append('E')
  await pressCtrl(page, 'o')
  ;(await program.dialogs.next()).pick(writeProject(folder, '其他.bvkp', []))
  ;(await program.dialogs.next()).click('取消')
  await shownFile(page, '吊牌.bvkp *')
  await pressCtrl(page, 's')
  await shownFile(page, '吊牌.bvkp')

  await append('F')
  await program.closeMainWindow()
  ;(await program.dialogs.next()).click('保存')
  await program.ended
  expect(savedText()).toMatchObject({ value: 'ABCDEF' })
})

it('leaves the keys with the label or the cells, whatever was clicked beside them', async () => {
  const path = projectWith(scratchFolder(), [elementOf('A', 'text', [5, 5, 30, 8])])
  const { page } = await openInDesigner(path)
  const firstCell = async () => (await projectInPage(page)).sheet.rows[0]?.cells[0]
  async function chooseNext(list: string) {
    await page.click(`[data-role="${list}"]`)
    await page.waitForSelector('[role="listbox"]')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await page.waitForSelector('[role="listbox"]', { hidden: true })
  }
  await clickCell(page, 'A', 2)
  await clickLabel(page, [10, 8])
  await clickToolbarButton(page, '保存')
  await chooseNext('zoom-list')
  await page.keyboard.press('Delete')
  expect([await elementsInPage(page), await firstCell()]).toEqual([[], 'YR-1'])

  await pressCtrl(page, '1')
  await page.waitForSelector('[data-role="control-bar"]')
  await page.keyboard.type('YR-2\n')
  expect(await firstCell()).toBe('YR-2')
  await clickCell(page, 'A', 2)
  await clickToolbarButton(page, '保存')
  await page.keyboard.type('YR-3\n')
  expect(await firstCell()).toBe('YR-3')
  await chooseNext('template-select')
  await pressCtrl(page, 'z')
  expect(await firstCell()).toBe('YR-2')
})

it('takes a new size back with the keys that it names', async () => {
  const path = projectWith(scratchFolder(), [elementOf('A', 'text', [5, 5, 30, 8])])
  const { page } = await openInDesigner(path)
  const widthMm = async () => (await projectInPage(page)).label.width
  const before = await widthMm()
  async function typeWidth() {
    await clickMenuEntry(page, 'resizeTemplate')
    await page.locator('[role="dialog"] .x-number-input input').fill('66')
  }
  await typeWidth()
  await page.keyboard.press('Enter')
  await statusNotice(page, '按 Ctrl+Z 可以撤销')
  await pressCtrl(page, 'z')
  expect(await widthMm()).toBe(before)

  await typeWidth()
  await page.click('[role="dialog"] ::-p-text(排布与边距…)')
  await page.waitForSelector('[data-role="paper-dialog"]:focus-within')
  expect(await widthMm()).toBe(66)
  await page.keyboard.press('Escape')
  await pressCtrl(page, 'z')
  expect(await widthMm()).toBe(before)
})

it('stands absurd input, and keeps an element of an unknown kind as it is', async () => {
  const unknown = { id: 'table', type: 'table', cells: [['a']] } as unknown as LabelElement
  const path = projectWith(scratchFolder(), [
    unknown,
    elementOf('12', 'barcode', [2, 2, 40, 14]),
    elementOf('34', 'qrcode', [2, 20, 18, 18]),
    elementOf('witness', 'qrcode', [2, 50, 40, 40], {
      ...boundTo('A', '品名'),
      qrcode: { moduleWidth: 10 },
    }),
  ])
  const [stored] = readProject(path).templates[0]?.elements ?? []
  const { program, page, errors } = await openInDesigner(path)
  await page.click('[data-role="preview-real-data"]')

  await openPanelTab(page, '数据源')
  for (const [y, content] of [
    [8, '中文条码'],
    [28, '码'.repeat(10_000)],
  ] as const) {
    await clickLabel(page, [10, y])
    await page.click(`${PANEL} textarea`)
    await pressCtrl(page, 'a')
    await page.keyboard.sendCharacter(content)
    await openPanelTab(page, '属性')
    await openPanelTab(page, '数据源')
  }
  await openPanelTab(page, '属性')
  await page.locator(`${PANEL} .x-number-input input`).fill('abc')
  await page.keyboard.press('Enter')
  await holdAndMove(page, [10, 28], [30, 28])
  await page.mouse.move(-200, -200)
  await page.mouse.up()
  await clickLabel(page, [44, 45])
  await openPanelTab(page, '图层')
  expect(await page.$$eval('[data-role="layer-list"] button', (rows) => rows.length)).toBe(3)
  await expect.poll(() => scanCanvas(page), PATIENTLY).toContain('YR-1')

  const edited = await elementsInPage(page)
  expect(edited[2]?.x).toBeLessThan(-100)
  await pressCtrl(page, 's')
  await shownFile(page, '吊牌.bvkp')
  expect(errors).toEqual([])
  await program.stop()
  const again = await openInDesigner(path)
  expect(await elementsInPage(again.page)).toEqual([stored, ...edited.slice(1)])
  expect(again.errors).toEqual([])
})

it('lets nothing change a locked template', async () => {
  const elements = [elementOf('A', 'text', [5, 5, 30, 8])]
  const path = projectWith(scratchFolder(), elements, { passwordLock: PASSWORD_LOCK })
  const { page, errors } = await openInDesigner(path)
  const before = await elementsInPage(page)
  await drag(page, [10, 8], [20, 40])
  await drag(page, '[data-handle="se"]', [40, 40])
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Delete')
  await pressCtrl(page, 'd')
  await drag(page, '[data-tool="text"]', [20, 60])
  await clickLabel(page, [10, 8], 2)
  await page.keyboard.type('B\t')
  expect([await elementsInPage(page), errors]).toEqual([before, []])
  await shownFile(page, '吊牌.bvkp')
})

it('fits texts to the paper where the screen rounds glyphs to its pixels', async () => {
  const folder = scratchFolder()
  mkdirSync(join(folder, 'fontconfig'))
  writeFileSync(
    join(folder, 'fontconfig/fonts.conf'),
    '<fontconfig><match target="pattern"><edit name="hintstyle"><const>hintfull</const></edit></match></fontconfig>',
  )
  const files = [projectWith(folder, [elementOf('690123456789012345', 'text', [2, 2, 34.5, 8])])]
  const page = await useProgram({ files, env: { XDG_CONFIG_HOME: folder } }).mainPage()
  const text = await page.waitForSelector('[data-role="mini-preview"] .label > div')
  expect(await text?.evaluate((box) => (box as HTMLElement).style.fontSize)).toBe('9.5pt')
})
