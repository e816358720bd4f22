/*
 * Opens files that are hard to cope with in the real program and checks that it answers. One case
 * sends files that grow huge when loaded, one a text far too long for its label, and one hangs the
 * page until the user closes the program. Files reach the program at its start, by message or by
 * dropping, and the outcome is read from the page.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { strToU8, zipSync } from 'fflate'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { newElement } from '@/core/templates/newElement'
import { scratchFolder } from '@/testing/scratchFolder'
import { fileUnrecognizable, tableTooLarge } from '@/utils/errorMessages'
import { firstCell, openFileName, shownFile } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { dropFile, typeInCell } from './harness/sheet'
import { useProgram } from './harness/useProgram'

/** Each second the page hands over what is new. */
const LIVE_BACKUP_MS = 2000

const empty = (count: number) => Array.from({ length: count }, () => ({}))

/** One text of 200,000 characters, shown in thousands of places. */
function longTexts() {
  const project = createEmptyProject()
  const source = { mode: 'column', columnKey: 'A', columnName: '品名' }
  const element = { ...newElement('text', { x: 1, y: 1 }, {}, []), source }
  // The 3000 copies share everything but the id, which runs from "0" to "2999" and keeps them
  // apart.
  const elements = Array.from({ length: 3000 }, (_, index) => ({ ...element, id: `${index}` }))
  return { templates: project.templates.map((template) => ({ ...template, elements })) }
}

const says = (page: Page, text: string) =>
  page.waitForFunction((part) => document.body.textContent?.includes(part), {}, text)

it('answers small files that would fill all memory, and keeps what was typed', async () => {
  const folder = scratchFolder()
  const program = useProgram({ files: [writeProject(folder, '甲.bvkp', ['甲'])] })
  const page = await program.mainPage()
  await shownFile(page, '甲.bvkp')
  await typeInCell(page, 'A', 2, 'typed')

  // The typed cell is never saved, so each opening asks about it first. A refusal has to leave it
  // in place for the second round to ask again.
  for (const part of ['templates', 'printLogs']) {
    const path = writeProject(folder, `${part}.bvkp`, [], { [part]: empty(2_000_000) })
    program.tell({ kind: 'openFile', path })
    ;(await program.dialogs.next()).click('不保存')
    await says(page, fileUnrecognizable(`${part}.bvkp`))
  }
  // 31,000,000 rows of 6 characters make 186 MB of XML, yet the zipped file stays small because
  // they are all alike.
  const rows = strToU8(`<worksheet><sheetData>${'<row/>'.repeat(31_000_000)}`)
  const workbook = join(folder, '订单.xlsx')
  writeFileSync(workbook, zipSync({ 'xl/worksheets/sheet1.xml': [rows, { level: 1 }] }))
  await dropFile(page, workbook)
  await says(page, tableTooLarge('订单.xlsx'))
  expect(await firstCell(page)).toBe('typed')
})

it('draws a text that no paper holds', async () => {
  const path = writeProject(scratchFolder(), '长.bvkp', ['长'.repeat(200_000)], longTexts())
  const page = await useProgram({ files: [path] }).mainPage()
  await shownFile(page, '长.bvkp')
  await page.waitForSelector('[data-role="mini-preview"] .label')
})

it('starts without the file of a page that hung until its user gave up', async () => {
  const dataFolder = scratchFolder()
  const path = writeProject(scratchFolder(), '坏.bvkp', ['甲'])
  const hanging = useProgram({ dataFolder, files: [path] })
  const page = await hanging.mainPage()
  await shownFile(page, '坏.bvkp')
  await typeInCell(page, 'A', 2, '乙')
  // Only what the page handed over before it hangs can come back, so this wait has to precede the
  // loop.
  await wait(LIVE_BACKUP_MS)
  // Not awaited, since the loop never returns; the call fails once the page is gone.
  page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {})
  ;(await hanging.dialogs.next()).click('关闭软件')
  expect(await hanging.ended).toBe(0)

  const next = useProgram({ dataFolder })
  const nextPage = await next.mainPage()
  // The data folder is the same, but the backup is expected to be offered only when its file is
  // opened again.
  expect(await openFileName(nextPage)).toBe(scene.untitledFileName)
  next.tell({ kind: 'openFile', path })
  ;(await next.dialogs.next()).click('恢复')
  await shownFile(nextPage, '坏.bvkp *')
  expect(await firstCell(nextPage)).toBe('乙')
})
