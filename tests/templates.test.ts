import { spawnSync } from 'node:child_process'
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { LABEL_DEFAULTS } from '@/core/document/records'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { scratchFolder } from '@/testing/scratchFolder'
import { pressCtrl, projectInPage, shownFile } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { readProject, writeProject } from './harness/projectFiles'
import { clickCell } from './harness/sheet'
import type { RunningProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

const DIALOG = '[role="dialog"]'

const sheetWith = (...names: string[]) => ({ sheet: sheetOf(names, [names.map(() => '甲')]) })
const click = (page: Page, role: string) => page.locator(`[data-role="${role}"]`).click()
const shown = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`)
const textOf = (page: Page, selector: string) =>
  page
    .locator(selector)
    .map(({ textContent }) => textContent)
    .wait()

/** Over what the dialog's field with this caption holds. */
async function typeInto(page: Page, caption: string, text: string) {
  await page.locator(`${DIALOG} label ::-p-text(${caption})`).click()
  await pressCtrl(page, 'a')
  await page.keyboard.type(text)
}

async function closeDialog(page: Page) {
  await page.keyboard.press('Escape')
  await page.waitForSelector(DIALOG, { hidden: true })
}

async function save(page: Page, fileName: string) {
  await pressCtrl(page, 's')
  await shownFile(page, fileName)
}

async function importFile(program: RunningProgram, page: Page, path: string) {
  await clickMenuEntry(page, 'importTemplate')
  ;(await program.dialogs.next()).pick(path)
}

async function drawBoundField(page: Page, columnText: string) {
  await pressCtrl(page, '2')
  await page.locator('[data-tool="field"]').click()
  await click(page, 'canvas-workspace')
  await page.locator('[role="tab"]::-p-text(数据源)').click()
  await click(page, 'source-column')
  await page.locator(`[role="option"]::-p-text(${columnText})`).click()
}

it.each([
  {
    brand: 'brenvik',
    extension: 'bvk',
    counts: '按列名找到 1 · 按列标兜底 0 · 列已丢失 0',
    source: { columnKey: 'B', columnName: '款号' },
  },
  {
    brand: 'norlune',
    extension: 'nrl',
    counts: '按列标匹配 0 · 列名不同 1 · 列已丢失 0',
    source: { columnKey: 'A', columnName: '款号' },
  },
] as const)('$brand: takes a template and its size to another project', async (expected) => {
  const { brand, extension } = expected
  const [folder, dataFolder] = [scratchFolder(), scratchFolder()]
  const first = writeProject(folder, `甲.${extension}p`, [], sheetWith('款号', '品名'))
  const second = writeProject(folder, `乙.${extension}p`, [], sheetWith('品名', '款号'))
  const templatePath = join(folder, `吊牌.${extension}t`)

  const maker = useProgram({ brand, dataFolder, files: [first] })
  let page = await maker.mainPage()
  await shownFile(page, `甲.${extension}p`)
  await clickMenuEntry(page, 'newTemplate')
  await typeInto(page, '标签宽度', '60')
  await typeInto(page, '标签高度', '40')
  await page.keyboard.press('Enter')
  await drawBoundField(page, 'A 列 · 款号')

  await clickMenuEntry(page, 'renameTemplate')
  await typeInto(page, '模板名称', '吊牌 60/40')
  await click(page, 'template-manage-confirm')

  await clickMenuEntry(page, 'paperSettings')
  await typeInto(page, '纵向个数', '2')
  await page.locator('.x-button::-p-text(存为预设)').click()
  await page.locator('[data-role="paper-preset-name"] input').fill('吊牌纸')
  await page.keyboard.press('Enter')
  await shown(page, '已存为预设「吊牌纸」')
  await click(page, 'paper-save')
  await shown(page, '标签与纸张设置已保存')

  await clickMenuEntry(page, 'exportTemplate')
  const saveDialog = await maker.dialogs.next()
  expect(saveDialog.options.defaultPath).toBe(`吊牌 60_40.${extension}t`)
  saveDialog.pick(templatePath)
  await expect.poll(() => readFileSync(templatePath, 'utf8'), { timeout: 20_000 }).toContain('款号')
  await save(page, `甲.${extension}p`)
  await maker.killHard()

  const taker = useProgram({ brand, dataFolder, files: [second] })
  page = await taker.mainPage()
  await shownFile(page, `乙.${extension}p`)
  await clickCell(page, 'A', 2)
  await importFile(taker, page, templatePath)
  expect(await textOf(page, '[data-role="binding-counts"]')).toBe(expected.counts)
  await page.locator('::-p-text(同时改用模板的标签尺寸)').click()
  await click(page, 'template-import-confirm')
  await page.keyboard.press('t')
  await page.waitForSelector('[data-tool="text"][aria-pressed="true"]')
  await save(page, `乙.${extension}p`)
  expect(readProject(second).templates[1]).toMatchObject({
    name: '吊牌 60/40',
    label: { width: 60, height: 40, rows: 2 },
    elements: [{ type: 'field', source: expected.source }],
  })

  await clickMenuEntry(page, 'newProject')
  await click(page, 'new-project-preset')
  await shown(page, '吊牌纸（60 × 40 mm）')
})

it('keeps a template locked across a restart, and its password nowhere', async () => {
  const PASSWORD = 'Tag-Secret-771'
  const [folder, dataFolder] = [scratchFolder(), scratchFolder()]
  const path = writeProject(folder, '甲.bvkp', ['甲'])
  const locker = useProgram({ dataFolder, files: [path] })
  let page = await locker.mainPage()
  await shownFile(page, '甲.bvkp')
  await clickMenuEntry(page, 'newTemplate')
  await click(page, 'template-manage-confirm')
  await clickMenuEntry(page, 'templateLock')
  await typeInto(page, '密码', PASSWORD)
  await typeInto(page, '再输一遍', PASSWORD)
  await page.keyboard.press('Enter')
  await shown(page, '已锁定模板「新模板」')
  await save(page, '甲.bvkp')
  await locker.killHard()

  page = await useProgram({ dataFolder, files: [path] }).mainPage()
  await shownFile(page, '甲.bvkp')
  for (const [action, caption] of [
    ['renameTemplate', '模板名称'],
    ['resizeTemplate', '标签宽度'],
    ['deleteTemplate', null],
  ] as const) {
    await clickMenuEntry(page, action)
    await shown(page, '不能改名、改尺寸或删除')
    if (caption) await typeInto(page, caption, '50')
    await page.waitForSelector('[data-role="template-manage-confirm"]:disabled')
    await closeDialog(page)
  }
  await clickMenuEntry(page, 'paperSettings')
  await typeInto(page, '纵向个数', '2')
  await click(page, 'paper-save')
  await shown(page, '模板已锁定，不能修改。请先输入密码解锁。')
  await closeDialog(page)

  await clickMenuEntry(page, 'templateLock')
  await typeInto(page, '密码', `${PASSWORD}x\n`)
  await shown(page, '密码不正确，模板仍保持锁定。')
  await shownFile(page, '甲.bvkp')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Enter')
  await shown(page, '已解锁模板「新模板」')

  const found = spawnSync('grep', ['-rlF', PASSWORD, folder, dataFolder], { encoding: 'utf8' })
  expect(found.stdout).toBe('')
})

function writeTemplateFile(folder: string): string {
  const path = join(folder, '模板.bvkt')
  const template = { id: 't', name: '模板', elements: [] }
  const file = { version: '1.1', type: 'template', label: LABEL_DEFAULTS, template }
  writeFileSync(path, JSON.stringify(file))
  return path
}

it('says why a template file cannot be read or written, and changes nothing', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '甲.bvkp', ['甲'])
  writeFileSync(join(folder, '半截.bvkt'), readFileSync(writeTemplateFile(folder)).subarray(0, 60))
  copyFileSync(path, join(folder, '工程.bvkt'))
  const program = useProgram({ files: [path] })
  const page = await program.mainPage()
  await shownFile(page, '甲.bvkp')
  const { templates } = await projectInPage(page)

  for (const [name, sentence] of [
    ['半截.bvkt', /「半截.bvkt」(的内容无法识别|不是一个可用的模板文件)/],
    ['工程.bvkt', /「工程.bvkt」不是一个可用的模板文件/],
  ] as const) {
    await importFile(program, page, join(folder, name))
    expect(await textOf(page, '[data-role="import-failure-dialog"]')).toMatch(sentence)
    await closeDialog(page)
  }
  await clickMenuEntry(page, 'exportTemplate')
  // No folder can have a file for its parent, whoever runs the test.
  ;(await program.dialogs.next()).pick(join(path, '写不了.bvkt'))
  await shown(page, '「写不了.bvkt」')

  await shownFile(page, '甲.bvkp')
  expect((await projectInPage(page)).templates).toEqual(templates)
})
