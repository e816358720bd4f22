import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { shownFile } from './harness/mainWindow'
import { scratchFolder } from '@/testing/scratchFolder'
import { dropFile } from './harness/sheet'
import { useProgram } from './harness/useProgram'

const ROWS = 20_000
const COLUMNS = 20

function writeWorkbook(): string {
  const cells = (row: number) => Array.from({ length: COLUMNS }, (_, col) => `值 ${row}-${col}`)
  const rows = Array.from({ length: ROWS + 1 }, (_, row) => cells(row))
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows), '订单')
  const path = join(scratchFolder(), '订单.xlsx')
  writeFileSync(path, write(workbook, { type: 'buffer', compression: true, bookSST: true }))
  return path
}

it('goes on answering while 20,000 rows are read', async () => {
  const path = writeWorkbook()
  const page = await useProgram().mainPage()
  await shownFile(page, '未命名.bvkp')
  await dropFile(page, path)
  await page.locator('[data-role="import-start"]').click()
  const turns = await page.evaluate(async () => {
    const isReading = () => document.querySelector('[data-role="import-parsing"]') !== null
    while (!isReading()) await new Promise(requestAnimationFrame)
    let count = 0
    for (; isReading(); count++) await new Promise((resolve) => setTimeout(resolve))
    return count
  })
  await page.waitForSelector(`::-p-text(成功导入 ${ROWS} 行)`)
  // A page that reads the file itself has its next turn when it is done.
  expect(turns).toBeGreaterThan(20)
})
