import { statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { scratchFolder } from '@/testing/scratchFolder'
import { fileErrorMessage, sheetTooWide } from '@/utils/errorMessages'
import { firstCell, pressCtrl, shownFile } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { dropFile, typeInCell } from './harness/sheet'
import type { RunningProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

const many = <T>(length: number, make: (index: number) => T) =>
  Array.from({ length }, (_, index) => make(index))

async function open(program: RunningProgram, path: string): Promise<void> {
  await pressCtrl(await program.mainPage(), 'o')
  const chooser = await program.dialogs.next()
  chooser.pick(path)
}

function writeStrayWorkbook(folder: string): string {
  const sheet = utils.aoa_to_sheet(many(20_000, (row) => [`A${row}`]))
  // Written in column B and moved by hand: the writer would visit every cell up to XFD.
  utils.sheet_add_aoa(sheet, [['x']], { origin: 'B1' })
  const workbook = utils.book_new(sheet, '订单')
  const parts = unzipSync(write(workbook, { type: 'buffer' }))
  const part = 'xl/worksheets/sheet1.xml'
  const xml = strFromU8(parts[part] ?? new Uint8Array()).replace('r="B1"', 'r="XFD1"')
  const path = join(folder, '订单.xlsx')
  writeFileSync(path, zipSync({ ...parts, [part]: strToU8(xml) }))
  return path
}

it('refuses files that would fill the memory or the log, and keeps the unsaved work', async () => {
  const folder = scratchFolder()
  const dataFolder = scratchFolder()
  const program = useProgram({ dataFolder, files: [writeProject(folder, '吊牌.bvkp', ['甲'])] })
  const page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  await shownFile(page, '吊牌.bvkp *')

  async function refusal(text: string | null): Promise<void> {
    await page.waitForFunction((said) => document.body.textContent.includes(said), {}, `${text}`)
    await shownFile(page, '吊牌.bvkp *')
  }

  const sheets = {
    '空行.bvkp': { columns: many(20_000, () => ({})), rows: many(40_000, () => ({})) },
    '坏格.bvkp': {
      columns: many(20, () => ({})),
      rows: many(20_000, (row) => ({ id: `r${row}`, cells: many(20, () => 0) })),
    },
  }
  for (const [name, sheet] of Object.entries(sheets)) {
    await open(program, writeProject(folder, name, [], { sheet }))
    const question = await program.dialogs.next()
    question.click('不保存')
    await refusal(fileErrorMessage('FILE_CORRUPTED', name))
  }
  expect(statSync(join(dataFolder, 'logs', 'app.log')).size).toBeLessThan(200_000)

  const stray = writeStrayWorkbook(folder)
  await dropFile(page, stray)
  await page.locator('[data-role="import-start"]').click()
  await refusal(sheetTooWide('订单.xlsx', 'XFD'))
  expect(await firstCell(page)).toBe('B')
})

it('opens a project whose sheet of labels has a hundred million places', async () => {
  const { label, templates } = createEmptyProject()
  const huge = { ...label, cols: 10_000, rows: 10_000 }
  const path = writeProject(scratchFolder(), '排布.bvkp', ['甲'], {
    label: huge,
    templates: templates.map((template) => ({ ...template, label: huge })),
  })
  const program = useProgram()
  const page = await program.mainPage()
  await shownFile(page, '未命名.bvkp')
  await open(program, path)
  await shownFile(page, '排布.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  await shownFile(page, '排布.bvkp *')
})
