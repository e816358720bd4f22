/*
 * Checks how the sheet of a shared template is read again after opening from a file, and what the
 * main process is told when an opening does not end as planned. `openFromFile` prepares a reopened
 * shared copy and replaces the global `api` by one that hands out rows singly and records file
 * reads. The tests then edit, switch projects in the middle of a reading, or let an opening fail.
 */
import { expect, it, vi } from 'vitest'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { openPrinterPage } from '../testing/openPrinterPage'
import { fileWith } from '../testing/openProjectPage'

const { taskNew, distributionRevised } = MOCK_IDS

/** A shared copy is open from its file; its sheet as sent comes one row at a time. */
async function openFromFile(beforeAnswer: () => Promise<unknown> = async () => {}) {
  const opened = await openPrinterPage()
  const { project } = opened
  await project.openCloudDistribution(distributionRevised, 1)
  const path = project.filePath!
  // Another project comes in between, so that the shared copy is then opened from its file and not
  // from the cloud.
  await project.openCloudTask(taskNew)
  await project.openProject(path)

  const { cloud, file } = api
  const readSentSheet: typeof cloud.distributions.readSentSheet = async (...args) => {
    const answer = await cloud.distributions.readSentSheet(...args)
    await beforeAnswer()
    if (!answer.ok) return answer
    const { rows } = answer.value
    // An answer of three rows is cut to one with `isLast` false; an answer of one row goes through
    // with `isLast` true. The keeper asks on from the number of rows it has.
    return { ok: true, value: { ...answer.value, rows: rows.slice(0, 1), isLast: rows.length < 2 } }
  }
  // Wrapped after the openings above, so the recorded calls hold just what the test itself causes.
  const read = vi.fn<typeof file.read>(file.read)
  const distributions = { ...cloud.distributions, readSentSheet }
  const value = { ...api, cloud: { ...cloud, distributions }, file: { ...file, read } }
  Object.defineProperty(globalThis, 'api', { value })
  return { ...opened, read }
}

it('puts the sheet as sent together from its pieces', async () => {
  const { project, sheet } = await openFromFile()
  // With a single row there would be nothing to put together, and the test would prove nothing.
  expect(sheet.rows.length).toBeGreaterThan(1)
  expect(await project.sharedHasPendingChanges()).toBe(false)
  // The last row arrives with the last piece, so a difference here is noticed only if the pieces
  // were joined up to the end.
  sheet.setCell(sheet.rows.length - 1, sheet.qtyColumnIndex!, '77')
  expect(await project.sharedHasPendingChanges()).toBe(true)
})

it('names the open project to the main process again when it came during the reading', async () => {
  // The task opens while the row is on its way, so the keeper finds another source and calls
  // `redeclare` instead of storing the sheet.
  const { project, read } = await openFromFile(() => project.openCloudTask(taskNew))
  await project.sharedHasPendingChanges()
  expect(read.mock.calls).toEqual([[project.filePath]])
})

it('names the open project again when the file that was to replace it gave way to an edit', async () => {
  const { page, project, typeQuantity, read } = await openFromFile()
  await page.put('local.bvkp', fileWith('1'))
  // The edit falls into the reading of the new file, which must then not replace the project.
  page.during('file:read', () => typeQuantity('77'))
  expect(await project.openProject(page.path('local.bvkp'))).toBe(false)
  expect(read.mock.calls).toEqual([[project.filePath]])
})

it('frees an untitled project of content whose opening was given up', async () => {
  const { page, project } = await openPrinterPage()
  const state = await api.cloud.getState()
  const content = { kind: 'task', taskId: taskNew, revision: 1 } as const
  // Only the live client keeps track of what is open; it forgets it with the last opened file.
  const getState = async () => ({ ...state, printerPolicy: { ...state.printerPolicy, content } })
  Object.defineProperty(globalThis, 'api', { value: { ...api, cloud: { ...api.cloud, getState } } })
  page.settings.set('lastOpenedFile', page.path('old.bvkp'))

  // The failed opening leads to `declareOpenContent`. With no path and content still in the
  // printer policy, it clears `lastOpenedFile`, which was filled above so that null proves the
  // clearing.
  expect(await project.openCloudTask(MOCK_IDS.taskRevoked)).toMatchObject({ ok: false })
  expect([project.filePath, page.settings.get('lastOpenedFile')]).toEqual([null, null])
})
