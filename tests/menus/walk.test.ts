/*
 * Uses the entries of the menus and the matching toolbar buttons once per brand, and checks an
 * effect for each: a changed file or sheet, a notice, a print job or simply the dialog that opens.
 * Dialogs are closed by dismiss so that the next entry finds the window free. Within a test the
 * steps build on one another, as clipboard, undo history, templates and recent files carry over,
 * so their order matters.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { describe, expect, it, onTestFinished } from 'vitest'
import { startCups } from '../cups/startCups'
import { pressCtrl, projectInPage, shownFile, statusNotice } from '../harness/mainWindow'
import { clickMenuEntry, clickToolbarButton, openMenu, readMenu } from '../harness/menus'
import { cellsOf } from '../harness/projectFiles'
import { clickCell, typeInCell } from '../harness/sheet'
import { BRANDS, EXTENSIONS, openGarmentTag } from './openGarmentTag'

const role = (name: string) => `[data-role="${name}"]`

/** The dialog comes, with this text in it, and Escape ends it. */
async function dismiss(page: Page, dialog: string, text = ''): Promise<void> {
  // An empty text adds nothing to the selector, so the dialog alone is enough.
  await page.waitForSelector(`${role(dialog)}${text && `::-p-text(${text})`}`)
  // Escape goes to whatever has the focus. Pressed before the dialog has it, the key would miss.
  await page.waitForSelector(`${role(dialog)}:focus-within`)
  await page.keyboard.press('Escape')
  await page.waitForSelector(role(dialog), { hidden: true })
}

describe.each(BRANDS)('every entry and button of %s', { timeout: 120_000 }, (brand) => {
  it('文件', async () => {
    const { program, page, folder, fileName, path } = await openGarmentTag({ brand })
    expect(await readMenu(page, 'file')).toBe(
      '新建 打开 (保存) 另存为 - 导出 PDF 导出图片 - 最近打开 - 退出',
    )
    // Two ways with one signature: the menu goes by the action, the toolbar by the text, and each
    // ignores what it does not need.
    const ways = [
      (action: 'newProject' | 'openProject' | 'saveProject' | 'saveProjectAs') =>
        clickMenuEntry(page, action),
      (_: string, text: string) => clickToolbarButton(page, text),
    ]
    for (const [index, click] of ways.entries()) {
      await click('newProject', '新建')
      await dismiss(page, 'new-project-dialog')
      // Saving is greyed until something changes. The index differs in each round, so the second
      // save is told from the first.
      await typeInCell(page, 'A', 2, `${index}`)
      await click('saveProject', '保存')
      await expect.poll(() => cellsOf(path)[0]).toBe(`${index}`)
      const copyName = `副本${index}.${EXTENSIONS[brand]}`
      await click('saveProjectAs', '另存为')
      ;(await program.dialogs.next()).pick(join(folder, copyName))
      await shownFile(page, copyName)
      // Saving under a new name has moved the window to the copy. Going back lets the second round
      // start from the same file and leaves both copies among the recent ones.
      await click('openProject', '打开')
      ;(await program.dialogs.next()).pick(path)
      await shownFile(page, fileName)
    }

    for (const [action, format] of [
      ['exportPdf', 'pdf'],
      ['exportImage', 'png'],
    ] as const) {
      await clickMenuEntry(page, action)
      // Both entries open the same dialog, and the format already chosen there tells them apart.
      await page.waitForSelector(`[data-format="${format}"][aria-checked="true"]`)
      await dismiss(page, 'export-dialog')
    }

    await openMenu(page, 'file')
    await page.hover('[data-action="recentFiles"]')
    await page.locator('[data-action="openRecent"]::-p-text(副本0)').click()
    await shownFile(page, `副本0.${EXTENSIONS[brand]}`)
    await clickMenuEntry(page, 'clearRecentFiles')
    await openMenu(page, 'file')
    await page.hover('[data-action="recentFiles"]')
    // The cleared list has no files left, just its own greyed entry.
    await page.waitForSelector('[data-action="clearRecentFiles"][aria-disabled="true"]:only-child')
    await clickMenuEntry(page, 'exit')
    expect(await program.ended).toBe(0)
    // Read after the end of the program, so the empty list has lasted through the exit.
    expect(JSON.parse(readFileSync(join(folder, 'config.json'), 'utf8')).recentFiles).toEqual([])
  })

  it('编辑 and 视图', async () => {
    const { page } = await openGarmentTag({ brand })
    const sheet = async () => (await projectInPage(page)).sheet
    // The first two colours, C2 and C3. Copying 黑 from C2 to C3 replaces 白, which the steps below
    // undo, redo and cut.
    const colours = async () => (await sheet()).rows.map(({ cells }) => cells[2]).slice(0, 2)
    const size = () => sheet().then(({ rows, columns }) => `${rows.length} × ${columns.length}`)
    const elementCount = async () => (await projectInPage(page)).templates[0]?.elements.length
    await expect
      .poll(() => readMenu(page, 'edit'))
      .toBe(
        '(撤销) (重做) - (剪切) (复制) (粘贴) - (在上方插入行) (删除行) (在左侧插入列) (删除列) - 查找',
      )

    await clickCell(page, 'C', 2)
    await clickMenuEntry(page, 'copy')
    await clickCell(page, 'C', 3)
    for (const [action, after] of [
      ['paste', ['黑', '黑']],
      ['undo', ['黑', '白']],
      ['redo', ['黑', '黑']],
      ['cut', ['黑', '']],
    ] as const) {
      await clickMenuEntry(page, action)
      await expect.poll(colours, { message: action }).toEqual(after)
    }
    // Rows × columns, starting from 5 × 7. Each insertion is followed by its deletion, so the
    // sheet ends at the size it had.
    for (const [action, after] of [
      ['insertRows', '6 × 7'],
      ['deleteRows', '5 × 7'],
      ['insertColumns', '5 × 8'],
      ['deleteColumns', '5 × 7'],
    ] as const) {
      // Selected anew each time, as the step before may have moved or removed the selected cell.
      await clickCell(page, 'C', 3)
      await clickMenuEntry(page, action)
      await expect.poll(size, { message: action }).toBe(after)
    }
    await clickMenuEntry(page, 'find')
    await dismiss(page, 'search-dialog')

    await clickCell(page, 'C', 2)
    // The guide has to be there first, or its absence after the click would prove nothing.
    await page.waitForSelector(`${role('sheet-grid')} .guide`)
    await clickMenuEntry(page, 'guideLines')
    await page.waitForSelector(`${role('sheet-grid')} .guide`, { hidden: true })
    // A filter is set so that there is something to clear. Afterwards the entry must be grey
    // again, as the view menu shows.
    await page.click('[data-filter-column="3"]')
    await page.locator(`${role('filter-panel')} label::-p-text(XXL)`).click()
    await page.locator(`${role('filter-panel')} footer button`).click()
    await clickMenuEntry(page, 'clearFilters')
    await clickMenuEntry(page, 'modeDesign')
    expect(await readMenu(page, 'view')).toBe('打印控制 ✓模板设计 - 单元格引导线 - (清除所有筛选)')

    // The same entries, now on the elements; the sheet keeps its selection and its cells.
    const cells = await sheet()
    await page.locator(role('canvas-paper')).click()
    // Numbers of elements on the template, which starts with 16. The cut further down takes the
    // pasted one away again.
    for (const [action, after] of [
      ['copy', 16],
      ['paste', 17],
      ['undo', 16],
      ['redo', 17],
    ] as const) {
      await clickMenuEntry(page, action)
      await expect.poll(elementCount, { message: action }).toBe(after)
    }
    await page.locator(role('canvas-paper')).click()
    await clickMenuEntry(page, 'cut')
    await expect.poll(elementCount).toBe(16)
    expect(await readMenu(page, 'edit')).toContain(
      '(在上方插入行) (删除行) (在左侧插入列) (删除列)',
    )
    // The sheet is compared as a whole with its state before: an edit that reached the cells
    // instead of the label would show here.
    expect(await sheet()).toEqual(cells)

    await clickMenuEntry(page, 'modeControl')
    await page.waitForSelector(role('control-bar'))
    await page.click(role('mode-design'))
    await page.waitForSelector(role('designer-pane'))
    await page.click(role('mode-control'))
    await page.waitForSelector(role('control-bar'))
  })

  it('模板 and 工具', async () => {
    const { program, page, folder } = await openGarmentTag({ brand })
    expect(await readMenu(page, 'template')).toContain('修改模板尺寸 (删除模板) -')
    expect(await readMenu(page, 'tools')).toContain('导入 Excel (上次导入报告) -')

    await clickMenuEntry(page, 'exportTemplate')
    const question = await program.dialogs.next()
    // The program's proposed name is kept, but moved into the test's folder.
    const templateFile = join(folder, question.options.defaultPath?.split('/').pop() ?? '')
    question.pick(templateFile)
    await expect.poll(() => existsSync(templateFile)).toBe(true)
    await clickMenuEntry(page, 'importTemplate')
    ;(await program.dialogs.next()).pick(templateFile)
    await dismiss(page, 'template-import-dialog')
    await clickMenuEntry(page, 'checkBindings')
    await statusNotice(page, '表格里都有')
    await clickMenuEntry(page, 'designCurrentTemplate')
    await page.waitForSelector(role('designer-pane'))
    // With a single template deleting is greyed, as the menu showed above. The second one makes it
    // available.
    await clickMenuEntry(page, 'newTemplate')
    await page.locator(role('template-manage-confirm')).click()
    // The first three share one dialog and are told apart by its text. For the others dismiss
    // falls back to no text.
    for (const [action, dialog, text] of [
      ['renameTemplate', 'template-manage-dialog', '重命名'],
      ['resizeTemplate', 'template-manage-dialog', '修改模板尺寸'],
      ['deleteTemplate', 'template-manage-dialog', '删除'],
      ['templateLibrary', 'template-library-dialog'],
      ['templateLock', 'template-lock-dialog'],
      ['paperSettings', 'paper-dialog'],
      ['printerSettings', 'settings-dialog'],
    ] as const) {
      await clickMenuEntry(page, action)
      await dismiss(page, dialog, text)
    }

    const table = join(folder, '订单.csv')
    writeFileSync(table, '品名\n衬衫\n')
    await clickToolbarButton(page, '导入 Excel')
    ;(await program.dialogs.next()).pick(table)
    // Dismissed without importing, so only the second attempt adds its one row: 5 + 1 = 6, the
    // number both exports must report.
    await dismiss(page, 'import-dialog')
    await clickMenuEntry(page, 'importExcel')
    ;(await program.dialogs.next()).pick(table)
    await page.locator('::-p-text(开始导入)').click()
    await dismiss(page, 'import-report-dialog')
    await clickMenuEntry(page, 'lastImportReport')
    await dismiss(page, 'import-report-dialog', '订单.csv')
    await clickMenuEntry(page, 'exportSheet')
    ;(await program.dialogs.next()).pick(join(folder, '甲.xlsx'))
    await statusNotice(page, '已导出 6 行到「甲.xlsx」')
    await clickToolbarButton(page, '导出 Excel')
    ;(await program.dialogs.next()).pick(join(folder, '乙.xlsx'))
    await statusNotice(page, '已导出 6 行到「乙.xlsx」')
  })

  it('打印 and 帮助', async () => {
    const cups = await startCups()
    // Registered right after the start, so the print server stops even if the test fails later.
    onTestFinished(cups.stop)
    const { program, page } = await openGarmentTag({
      brand,
      env: { CUPS_SERVER: cups.server },
      settings: {
        preferences: { printerName: 'TSC_TE244', requirePreview: false, printMethod: 'tspl' },
      },
    })

    await clickMenuEntry(page, 'printTestPage')
    await statusNotice(page, '测试页已提交')
    // The printer language is plain text, so the size command can be searched for in the job's
    // bytes.
    expect((await cups.takeJob()).data.toString('latin1')).toContain('SIZE 50')
    await clickMenuEntry(page, 'guide')
    for (let turn = 0; turn < 3; turn++) await page.locator(role('onboarding-next')).click()
    await page.locator(role('onboarding-test-page')).click()
    await dismiss(page, 'onboarding-dialog', '测试页已提交')
    // Takes the tour's test page out of the way, so that the next job taken is the real print.
    await cups.takeJob()

    // The last row of the range is still being typed: the first row's two labels alone are meant.
    await page.click(role('range-rows'))
    // Three clicks select the old number so that typing replaces it. No Enter follows.
    await page.locator(role('range-end')).click({ count: 3 })
    await page.keyboard.type('2')
    await clickMenuEntry(page, 'startPrint')
    await cups.takeJob()
    // One log with two pieces: the array must match in length, so the two test pages may not have
    // left logs of their own.
    await expect
      .poll(async () => (await projectInPage(page)).printLogs)
      .toMatchObject([{ submittedPieces: 2 }])

    for (const [action, dialog] of [
      ['printLogs', 'print-log-dialog'],
      ['printStats', 'stats-dialog'],
      ['systemPrint', 'system-print-question'],
      ['about', 'about-dialog'],
    ] as const) {
      await clickMenuEntry(page, action)
      await dismiss(page, dialog)
    }
    await clickToolbarButton(page, '打印记录')
    await dismiss(page, 'print-log-dialog')

    // Replaced by a mark on the body, because the real call would open a system dialog that the
    // test cannot answer.
    await page.evaluate(() => (window.print = () => void (document.body.dataset.printed = 'yes')))
    await clickMenuEntry(page, 'systemPrint')
    await page.locator(role('system-print-question-confirm')).click()
    await page.waitForSelector('body[data-printed]')

    await clickMenuEntry(page, 'exportDiagnostics')
    ;(await program.dialogs.next()).pick(join(program.dataFolder, '诊断.txt'))
    await dismiss(page, 'diagnostics-result-dialog')
  })

  it('打印预览', async () => {
    const { program, page } = await openGarmentTag({ brand })
    for (const open of [
      () => clickMenuEntry(page, 'printPreview'),
      () => clickToolbarButton(page, '打印预览'),
      () => pressCtrl(page, 'p'),
    ]) {
      await open()
      const preview = await program.previewPage()
      // Listens before closing, as the event could otherwise pass unnoticed. Each preview is gone
      // before the next way is tried, so a window left over cannot stand in for a new one.
      const closed = new Promise((resolve) => preview.once('close', resolve))
      await page.evaluate('api.window.close("preview")')
      await closed
    }
  })
})
