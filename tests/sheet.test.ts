import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { pressCtrl, shownFile } from './harness/mainWindow'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickCell, dropFile, typeInCell } from './harness/sheet'
import { useProgram } from './harness/useProgram'

it('takes a table in, lets it be corrected and gives it out again', async () => {
  const folder = scratchFolder()
  const source = join(folder, '订单.csv')
  const target = join(folder, '结果.xlsx')
  writeFileSync(source, '款号,颜色,数量\nYR-1,黑,3\nYR-2,白,5\n')

  const program = useProgram()
  const page = await program.mainPage()
  await shownFile(page, '未命名.bvkp')
  await page.click('::-p-text(导入 Excel)')
  const choice = await program.dialogs.next()
  choice.pick(source)
  await page.locator('::-p-text(开始导入)').click()
  await page.locator('[data-role="import-report-dialog"] ::-p-text(知道了)').click()

  await typeInCell(page, 'A', 2, 'YR-9')
  await typeInCell(page, 'B', 2, 'red')
  await pressCtrl(page, 'z')
  await clickCell(page, 'A', 2)
  await pressCtrl(page, 'c')
  await clickCell(page, 'A', 3)
  await pressCtrl(page, 'v')

  await page.click('[data-role="toolbar-export-sheet"]')
  const destination = await program.dialogs.next()
  expect(destination.options.defaultPath).toContain('未命名.xlsx')
  destination.pick(target)
  await page.waitForSelector('::-p-text(已导出 2 行到「结果.xlsx」)')
  const { Sheets, SheetNames } = read(readFileSync(target))
  expect(utils.sheet_to_json(Sheets[SheetNames[0] ?? ''] ?? {}, { header: 1 })).toEqual([
    ['款号', '颜色', '数量'],
    ['YR-9', '黑', '3'],
    ['YR-9', '白', '5'],
  ])
})

it.each([
  { name: 'no language is set', LANG: '' },
  { name: 'the set language is not installed', LANG: 'xx_XX.UTF-8' },
])('takes a table that is dropped on the window, also where $name', async ({ LANG }) => {
  const path = join(scratchFolder(), '订单.csv')
  writeFileSync(path, '款号\nYR-1\n')
  const page = await useProgram({ env: { LANG, LC_ALL: '', LC_CTYPE: '' } }).mainPage()
  await shownFile(page, '未命名.bvkp')
  await dropFile(page, path)
  await page.waitForSelector('::-p-text(订单.csv)')
})
