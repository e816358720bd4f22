/*
 * Checks that edits outlive a change of account: the start of printer mode, a logout, or a crash
 * of the page in between. Each test makes its edit first, changes the account, and then looks at
 * what can still be saved or read back.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { useSheetStore } from '../sheet/sheetStore'
import { sheetOf } from '../sheet/testing/openSheet'
import { useActivityStore } from '../ui/activityStore'
import { useProjectStore } from './projectStore'
import { openCloudPage, openPrinterPage } from './testing/openPrinterPage'
import { fileWith, type ProjectPage } from './testing/openProjectPage'

/** What was neither saved nor backed up is gone. */
async function loadAgain({ page, project }: ProjectPage) {
  project.dispose()
  page.crash()
  page.press('恢复')
  // A fresh Pinia makes `useProjectStore` build a new store; with the old one, the edits would
  // still be in memory and the test would prove nothing.
  setActivePinia(createPinia())
  const next = useProjectStore()
  await next.initialize()
  return next
}

it.each(['at once', 'after a crash'])(
  'a local project that was being edited when printer mode began is saved %s',
  async (moment) => {
    const opened = await openCloudPage()
    const { page, project, sheet, signInPrinter } = opened
    await page.put('own.bvkp', fileWith('saved'))
    await project.openProject(page.path('own.bvkp'))
    // The test never calls this itself, so 'typed' gets into the file only if the open editor is
    // asked for its text.
    const handOver = () => void sheet.setCell(0, 0, 'typed')
    useActivityStore().editors.add({ isOpen: () => true, finish: handOver, handOver })
    await signInPrinter()
    expect((await api.cloud.getState()).printerPolicy.isPrinterMode).toBe(true)

    const current = moment === 'at once' ? project : await loadAgain(opened)
    expect(await current.save()).toBe(true)
    expect(JSON.parse(await page.text('own.bvkp')).sheet.rows[0].cells).toEqual(['typed'])
  },
)

it('work that was never saved gets its place in printer mode', async () => {
  const { page, project, sheet, signInPrinter } = await openCloudPage()
  sheet.setSheet(sheetOf(['货号'], [['never saved']]))
  await signInPrinter()
  page.choose(page.path('own.bvkp'))
  expect([await project.save(), await page.names()]).toEqual([true, ['own.bvkp']])
  // No place is chosen again: the second save has to manage with the one from the first.
  sheet.setCell(0, 0, 'again')
  expect(await project.save()).toBe(true)
})

it('the quantities of a task are there again at the next login', async () => {
  const opened = await openPrinterPage()
  await opened.project.openCloudTask(MOCK_IDS.taskNew)
  opened.typeQuantity('77')
  await api.cloud.logout()
  const project = await loadAgain(opened)
  expect(project.filePath).toBeNull()

  await opened.signInPrinter()
  await project.openCloudTask(MOCK_IDS.taskNew)
  // Fetched only now, because `loadAgain` put another Pinia in place; `opened.sheet` belongs to
  // the one before.
  const sheet = useSheetStore()
  expect(sheet.rows[0]?.cells[sheet.qtyColumnIndex!]).toBe('77')
  expect(await project.save()).toBe(true)
})
