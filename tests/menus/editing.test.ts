/*
 * Checks that edits reach the right place when the focus lies somewhere special: in an open menu,
 * a search field, a cell still being typed in or a text editor on the label. One further test
 * deletes a column that a field needs. Each test starts its own program on a copy of the garment
 * tag, acts by keyboard and menu, and reads the result from the window or from the file on disk.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { firstCell, projectInPage, shownFile, statusNotice } from '../harness/mainWindow'
import { clickMenuEntry, openMenu, readMenu } from '../harness/menus'
import { cellsOf, writeProject } from '../harness/projectFiles'
import { clickCell } from '../harness/sheet'
import { BRANDS, openGarmentTag } from './openGarmentTag'

it('gives an open menu the keys before the selected cell', async () => {
  const { page } = await openGarmentTag()
  const colours = async () => (await projectInPage(page)).sheet.rows.map(({ cells }) => cells[2])
  const before = await colours()
  await clickCell(page, 'C', 3)
  await openMenu(page, 'view')
  // To the edit menu, and up from its first entry past "查找" and the two on columns.
  await page.keyboard.press('ArrowLeft')
  // Going up from the first entry wraps round to the last, so the fourth press lands on "删除行". Had
  // the sheet taken the arrows, the selection would have moved instead.
  for (let step = 0; step < 4; step++) await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  // Row 3 is the second data row, index 1, and it alone has gone.
  await expect.poll(colours).toEqual(before.toSpliced(1, 1))

  // The keys belong to the sheet again. The selection is still C3, which now holds the next row's
  // colour, so against the original list two values give way to "x".
  await page.keyboard.type('x')
  await page.keyboard.press('Enter')
  await expect.poll(colours).toEqual(before.toSpliced(1, 2, 'x'))
})

it('greys the edit entries while the user types in a field', async () => {
  const { page } = await openGarmentTag()
  await clickCell(page, 'A', 2)
  // Deleting gives undo something to do, and copying gives paste something to insert. Without
  // these the entries could be grey for want of content, not because of the field.
  await page.keyboard.press('Delete')
  await clickMenuEntry(page, 'copy')
  await page.click('[role="search"] input')
  expect(await readMenu(page, 'edit')).toMatch(/^\(撤销\) \(重做\) - \(剪切\) \(复制\) \(粘贴\) -/)
})

it('takes the cell that is still being typed into a save, a recent file and the exit', async () => {
  const other = writeProject(scratchFolder(), '昨天.bvkp', ['甲'])
  const { program, page, path, fileName } = await openGarmentTag({
    settings: { recentFiles: [other] },
  })
  // No Enter follows, so the text is still in the cell's editor when the menu is used.
  async function beginTyping(text: string) {
    await clickCell(page, 'A', 2)
    await page.keyboard.type(text)
  }

  await beginTyping('1')
  await clickMenuEntry(page, 'saveProject')
  await expect.poll(() => cellsOf(path)[0]).toBe('1')
  await shownFile(page, fileName)

  await beginTyping('2')
  await openMenu(page, 'file')
  await page.hover('[data-action="recentFiles"]')
  await page.locator('[data-action="openRecent"][title$="昨天.bvkp"]').click()
  ;(await program.dialogs.next()).click('保存')
  await shownFile(page, '昨天.bvkp')
  // The typed 2 went into the file that was left, and the sheet now shows the other one.
  expect([cellsOf(path)[0], await firstCell(page)]).toEqual(['2', '甲'])

  await beginTyping('3')
  await clickMenuEntry(page, 'exit')
  ;(await program.dialogs.next()).click('保存')
  // The file is read only after the program has ended, when its last save must be complete.
  expect(await program.ended).toBe(0)
  expect(cellsOf(other)).toEqual(['3'])
})

it.each(BRANDS)('%s names the field whose column was deleted', async (brand) => {
  const { page } = await openGarmentTag({ brand })
  const banner = '[data-role="binding-banner"]'
  // Waits for the element and folds line breaks into spaces, so that texts can be compared as one
  // line.
  const textOf = (selector: string) =>
    page
      .locator(selector)
      .map((shown) => (shown as HTMLElement).innerText.replace(/\s+/g, ' '))
      .wait()
  await clickMenuEntry(page, 'checkBindings')
  await statusNotice(page, '表格里都有')

  await clickCell(page, 'A', 2)
  await clickMenuEntry(page, 'deleteColumns')
  expect(await textOf(banner)).toContain('模板里有 1 个字段')
  await page.click(banner)
  const details = await textOf('[data-role="binding-details"]')
  expect(details).toBe('品名 品名 列已丢失')

  // Closing the banner hides the finding without settling it: the menu entry brings back the same
  // details. Undo restores the column, and the banner goes by itself.
  await page.click('[data-role="binding-banner-close"]')
  await page.waitForSelector(banner, { hidden: true })
  await clickMenuEntry(page, 'checkBindings')
  expect(await textOf('[data-role="binding-details"]')).toBe(details)
  await clickMenuEntry(page, 'undo')
  await page.waitForSelector(banner, { hidden: true })
})

it('saves the text that is still in its editor on the label', async () => {
  const { page, path } = await openGarmentTag()
  await clickMenuEntry(page, 'modeDesign')
  await page.locator('[data-role="canvas-paper"]').click()
  await page.keyboard.press('t')
  await page.locator('[data-role="canvas-paper"]').click()
  // The new element is a change of its own; after this save the text is the only one.
  await clickMenuEntry(page, 'saveProject')
  await page.waitForSelector('[data-role="toast"]')
  await page.keyboard.press('F2')
  await page.waitForSelector('[data-role="text-editor"]')
  await page.keyboard.type('QC-07')
  // Saved with the editor still open. If the save did not take over its text, the file would lack
  // it.
  await clickMenuEntry(page, 'saveProject')
  await expect.poll(() => readFileSync(path, 'utf8')).toContain('QC-07')
})
