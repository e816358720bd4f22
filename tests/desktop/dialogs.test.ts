import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { shownFile } from '../harness/mainWindow'
import { cellsOf, writeProject } from '../harness/projectFiles'
import { usePlainProgram } from './plainProgram'
import { activeWindow, boundsOf, click, eventually, ownerOf } from './realDesktop'
import { stackedWindows, titleOf, useWindowManager, xdotool } from './realDesktop'

useWindowManager()

const dialogOver = (main: string) =>
  eventually(() => stackedWindows().find((window) => ownerOf(window) === main))

/** Where the cell A2 is on the desktop. */
async function firstCellOf(page: Page, window: string) {
  await page.waitForSelector('[data-role="grid-index"] [data-row="1"]')
  const inPage = await page.evaluate(() => {
    const [column, row] = ['header"] [data-column="0"]', 'index"] [data-row="1"]'].map((end) =>
      document.querySelector(`[data-role="grid-${end}`)!.getBoundingClientRect(),
    )
    return { x: column!.left + 20, fromBottom: innerHeight - row!.top - 10 }
  })
  const { x, y, height } = boundsOf(window)
  return { x: x + inPage.x, y: y + height - inPage.fromBottom }
}

it.each([
  { kit: 'zenity', commands: { zenity: true, locale: true } as const },
  { kit: 'the page dialogs', commands: undefined },
])('a question of $kit stays on top, and the keys work after it', async ({ commands }) => {
  const path = writeProject(scratchFolder(), '吊牌.bvkp', ['甲'])
  const program = await usePlainProgram({ files: [path], commands })
  const page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  const [main = ''] = stackedWindows()
  const cell = await firstCellOf(page, main)
  click(cell)
  await page.waitForFunction(() => document.activeElement?.matches('input, textarea'))
  xdotool('key', '7', 'Return')
  await eventually(() => titleOf(main).endsWith('*'))

  xdotool('key', 'alt+F4')
  const question = await dialogOver(main)
  click(cell)
  await eventually(() => activeWindow() === question)
  expect(stackedWindows()).toEqual([main, question])

  // Escape is 取消. A dialog that is still being drawn takes no key yet, and one whose page is still
  // loading begins anew with each.
  await eventually(() => titleOf(question) === scene.appTitle)
  await eventually(() => {
    if (activeWindow() === question) xdotool('key', 'Escape')
    return !stackedWindows().includes(question)
  })
  // No click in between. A machine's key may come before the answer has reached the program.
  await eventually(() => {
    xdotool('key', 'ctrl+s')
    return !titleOf(main).endsWith('*')
  })
  expect(cellsOf(path)).toEqual(['7'])
})

it('asks about a backup itself when zenity fails, and keeps the backup meanwhile', async () => {
  const folder = scratchFolder()
  const path = writeProject(folder, '吊牌.bvkp', ['甲'])
  const meta = { updatedAt: '2099-01-01T00:00:00.000Z' }
  writeProject(folder, '.吊牌.bvkp.autosave', ['乙'], { meta })
  const program = await usePlainProgram({ files: [path], commands: { zenity: 'exit 1' } })
  const main = await eventually(() => stackedWindows()[0])
  const question = await dialogOver(main)
  expect(readdirSync(folder).some((name) => name.endsWith('.autosave'))).toBe(true)

  await eventually(() => {
    if (activeWindow() === question) xdotool('key', 'Return')
    return titleOf(main).endsWith('吊牌.bvkp *')
  })
  const logs = join(program.dataFolder, 'logs')
  const log = readdirSync(logs).map((name) => readFileSync(join(logs, name), 'utf8'))
  expect(log.join('')).toContain('zenity gave no answer (1)')
})

it('titles a file dialog, and takes it along when the program is killed', async () => {
  const program = await usePlainProgram({ commands: { zenity: true } })
  await shownFile(await program.mainPage(), '未命名.bvkp')
  const [main = ''] = stackedWindows()
  xdotool('key', 'ctrl+o')
  expect(titleOf(await dialogOver(main))).toBe('打开')
  program.child.kill('SIGKILL')
  await eventually(() => stackedWindows().length === 0)
})
