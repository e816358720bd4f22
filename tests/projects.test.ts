import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import {
  firstCell,
  openFileName,
  projectInPage,
  pressCtrl,
  shownFile,
  writeBackup,
} from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { cellsOf, readProject, writeProject } from './harness/projectFiles'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickCell, typeInCell } from './harness/sheet'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

it('saves a file with the keys it does not know, and always with a later time', async () => {
  const path = writeProject(scratchFolder(), '吊牌.bvkp', ['甲'], {
    preferences: { x: 1 },
    designer: {},
    myKey: { a: [1, 2] },
    meta: { updatedAt: '2099-01-01T00:00:00.000Z' },
  })
  const page = await useProgram({ files: [path] }).mainPage()
  await shownFile(page, '吊牌.bvkp')
  await clickCell(page, 'A', 2)
  await page.keyboard.type('B')
  await pressCtrl(page, 's')
  await page.waitForSelector('::-p-text(已保存「吊牌.bvkp」)')

  const saved = readProject(path)
  expect(saved).toMatchObject({
    myKey: { a: [1, 2] },
    meta: { updatedAt: '2099-01-01T00:00:00.001Z' },
    sheet: { rows: [{ cells: ['B'] }] },
  })
  expect(saved).not.toHaveProperty('preferences')
  expect(saved).not.toHaveProperty('designer')
})

it('never writes over what another program has put into the file', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '吊牌.bvkp', ['甲'])
  const page = await useProgram({ files: [path] }).mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  await shownFile(page, '吊牌.bvkp *')
  const foreign = readFileSync(writeProject(folder, '别人.bvkp', ['丙']))
  writeFileSync(path, foreign)
  await pressCtrl(page, 's')

  const dialog = await page.waitForSelector('[data-role="disk-conflict-dialog"]')
  expect(await dialog?.$eval('h2', ({ textContent }) => textContent)).toBe('这个文件在别处被更新了')
  expect(
    await dialog?.$$eval('button', (all) => all.map((one) => one.textContent?.trim())),
  ).toEqual(['取消', '载入新版', '另存为…', '仍然覆盖'])
  expect(readFileSync(path)).toEqual(foreign)

  await page.click('[data-role="disk-conflict-overwrite"]')
  await shownFile(page, '吊牌.bvkp')
  expect(cellsOf(path)).toEqual(['B'])
})

it('follows a file that others change, but asks before it drops unsaved work', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '吊牌.bvkp', ['甲'])
  const page = await useProgram({ files: [path] }).mainPage()
  const returnToWindow = () => page.evaluate(() => void window.dispatchEvent(new Event('focus')))
  await shownFile(page, '吊牌.bvkp')
  writeProject(folder, '吊牌.bvkp', ['乙'])
  await returnToWindow()
  await page.waitForSelector('::-p-text(文件已更新为最新版本)')
  expect(await firstCell(page)).toBe('乙')

  await typeInCell(page, 'A', 2, 'B')
  await shownFile(page, '吊牌.bvkp *')
  writeProject(folder, '吊牌.bvkp', ['丙'])
  await returnToWindow()
  await page.locator('[data-role="disk-banner-reload"]').click()
  await page.waitForSelector('[data-role="disk-banner-discard"]')
  expect(await firstCell(page)).toBe('B')
  await page.click('[data-role="disk-banner-discard-confirm"]')
  await shownFile(page, '吊牌.bvkp')
  expect(await firstCell(page)).toBe('丙')
})

it('starts a new project with the label size that was asked for', async () => {
  const program = useProgram()
  const page = await program.mainPage()
  await shownFile(page, '未命名.bvkp')
  await pressCtrl(page, 'n')
  await page.locator('[data-role="new-project-width"] input').fill('60')
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await projectInPage(page)).label.width).toBe(60)
})

it('finds unsaved work again after a crash, and asks for it at the close', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '吊牌.bvkp', ['甲'])
  const before = readFileSync(path)
  const crashing = startProgram({ dataFolder: folder, files: [path] })
  const page = await crashing.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  await shownFile(page, '吊牌.bvkp *')
  expect(await writeBackup(page)).toBe(true)
  await crashing.killHard()

  const program = useProgram({ dataFolder: folder })
  const recovery = await program.dialogs.next()
  expect(recovery.options.message).toBe('发现较新的自动保存备份，是否恢复？')
  recovery.click('恢复')
  // Nothing may touch the page before its window is closed: a browser asks only for touched pages.
  await vi.waitUntil(async () => (await program.windowTitle()).endsWith('吊牌.bvkp *'), 30_000)
  await program.closeMainWindow()
  const question = await program.dialogs.next()
  expect(question.options.message).toBe('工程已修改，是否保存后继续？')
  expect(readFileSync(path)).toEqual(before)
  question.click('保存')
  expect(await program.ended).toBe(0)
  expect(cellsOf(path)).toEqual(['B'])
})

it('asks at the close for the cell that is still being typed', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '吊牌.bvkp', ['甲'])
  const program = useProgram({ files: [path] })
  const page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await clickCell(page, 'A', 2)
  await page.keyboard.type('B')
  await program.closeMainWindow()
  const question = await program.dialogs.next()
  question.click('保存')
  expect(await program.ended).toBe(0)
  expect(cellsOf(path)).toEqual(['B'])
})

it('asks for the next file behind a text that is still being typed', async () => {
  const program = useProgram({ files: [writeProject(scratchFolder(), '吊牌.bvkp', ['甲'])] })
  const page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  const ways = [
    () => pressCtrl(page, 'o'),
    () => clickMenuEntry(page, 'openProject'),
    () => clickMenuEntry(page, 'importExcel'),
  ]
  for (const [index, ask] of ways.entries()) {
    await clickCell(page, 'A', 2)
    await page.keyboard.type(`${index}`)
    await ask()
    const dialog = await program.dialogs.next()
    expect([dialog.kind, await firstCell(page)]).toEqual(['openFile', `${index}`])
    dialog.pick(null)
  }
})

const cellShown = (page: Page, text: string) => expect.poll(() => firstCell(page)).toBe(text)

it('opens, saves and finds again a file whatever it is called', async () => {
  const folder = scratchFolder()
  const dataFolder = scratchFolder()
  const names = [
    '订单  终稿.bvkp',
    ' 订单.bvkp',
    ...(process.platform === 'win32' ? [] : ['订单\n终稿.bvkp']),
    `${'a'.repeat(195)}.bvkp`,
    '吊牌🧥.bvkp',
    '100%20.bvkp',
  ]
  for (const [index, name] of [...names, null].entries()) {
    const program = useProgram({ dataFolder })
    const page = await program.mainPage()
    const last = names[index - 1]
    if (last) await cellShown(page, `saved ${index - 1}`)
    if (name) {
      program.tell({ kind: 'openFile', path: writeProject(folder, name, ['new']) })
      await cellShown(page, 'new')
      // The page takes no keys before the opening has ended.
      await openFileName(page)
      await typeInCell(page, 'A', 2, `saved ${index}`)
      await pressCtrl(page, 's')
      await expect.poll(() => cellsOf(join(folder, name))).toEqual([`saved ${index}`])
    }
    await program.closeMainWindow()
    expect(await program.ended).toBe(0)
  }
}, 180_000)
