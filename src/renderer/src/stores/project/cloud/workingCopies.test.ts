/*
 * Drives the project store through openings of task and shared template copies, and checks the
 * files, the quantity on the page and the state of the store. The tests work on real files, which
 * some of them damage or rewrite directly. Answers to questions are lined up with press before the
 * step that asks them, and during runs a callback while the named channel is in use, which is how
 * an edit or a preview gets into the middle of an opening.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished } from 'vitest'
import { effectScope } from 'vue'
import { jobResult } from '@bridge/testing/jobResult'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { diskChangeTexts } from '@/config/diskChangeTexts'
import { scene } from '@/config/scene'
import { basedOn } from '@/core/document/backupBase'
import type { Project } from '@/core/document/records'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { bookJob } from '@/stores/print/bookJob'
import { useUnbookedJobs } from '@/stores/print/unbookedJobs'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { useProjectStore } from '../projectStore'
import { openPrinterPage } from '../testing/openPrinterPage'

const { taskNew, taskRevised, taskRevoked, distributionRevised } = MOCK_IDS

/**
 * Changes a project file behind the store's back. The callback alters the parsed object in place,
 * and what it returns is ignored.
 */
function rewrite(path: string | null, change: (project: Project) => void): void {
  const project = JSON.parse(readFileSync(path!, 'utf8'))
  change(project)
  writeFileSync(path!, JSON.stringify(project))
}

it("a task's copy keeps its quantities, and a damaged one is made anew", async () => {
  const { page, project, typeQuantity, quantity } = await openPrinterPage()
  expect(await project.openCloudTask(taskNew)).toEqual({ ok: true })
  // The quantity as the package sent it is kept to tell a rebuilt copy from the saved one later.
  const [path, sent] = [project.filePath!, quantity()]
  typeQuantity('77')
  expect(await project.save()).toBe(true)
  await project.openCloudTask(taskRevised)
  await project.openCloudTask(taskNew)
  // Going to the other revision and back reads the file again. The save right after it meets no
  // conflict, so the digest set at the opening fits the file.
  expect([quantity(), await project.save(), project.diskConflict]).toEqual(['77', true, null])

  // A lone brace cannot be parsed, so the copy is built from the package again: the quantity sent
  // is back and the 77 is gone. The project is not dirty, because the new copy was written while
  // it was being opened.
  writeFileSync(path, '{')
  await project.openCloudTask(taskNew)
  expect([quantity(), project.isDirty]).toEqual([sent, false])

  typeQuantity('88')
  // The backup is made while the unsaved 88 is still in the project, but it is put in place only
  // after the project has been left without saving.
  const backup = JSON.stringify(basedOn(project.diskBaseline, project.snapshot()))
  page.press('不保存', '恢复')
  await project.openCloudTask(taskRevised)
  await api.autosave.write(path, backup)
  writeFileSync(path, '{')
  await project.openCloudTask(taskNew)
  // The backup wins over the copy that was just rebuilt. The save meets no conflict because show
  // replaces the backup's digest with that of the file it has just written.
  expect([quantity(), await project.save(), project.diskConflict]).toEqual(['88', true, null])
})

it('a copy that was left without a save has what it printed in its file again', async () => {
  const { page, project } = await openPrinterPage()
  const { claim } = useUnbookedJobs()
  await project.openCloudTask(taskNew)
  await claim()
  const path = project.filePath!
  const job = { ...jobResult, loadId: project.loadId, submittedPieces: 3 }
  await api.print.beginJob(job)
  await api.print.endJob(job.jobId, job)
  bookJob(job, 'direct')
  page.press('不保存')
  await project.openCloudTask(taskRevised)
  // That the question came up shows that the booked job counted as an unsaved change, which the
  // answer then kept out of the file. The log has to come back through the claim after the copy is
  // opened again.
  expect(page.questions).toEqual([scene.closeQuestion])
  await claim()
  await project.openCloudTask(taskNew)
  await claim()
  await expect.poll(() => JSON.parse(readFileSync(path, 'utf8')).printLogs).toHaveLength(1)
  // It has saved itself, and that ends only behind its file.
  await expect.poll(() => project.busy).toBe(false)
  expect([project.isDirty, project.warnings]).toEqual([false, []])
})

it("a copy that cannot be opened at a start goes by its task's name", async () => {
  const { page, project } = await openPrinterPage()
  await project.openCloudTask(taskNew)
  const { fileName } = project
  const path = project.filePath!
  // The first run ends without a save or an orderly close. The new Pinia below gives the second
  // run a store that remembers nothing of it.
  project.dispose()
  page.crash()
  writeFileSync(path, '{')
  page.openRequests.queueAssociatedOpenRequest({ path, startEmpty: false })
  setActivePinia(createPinia())
  const next = useProjectStore()
  await next.initialize()
  // The file cannot be parsed, so the name in the message cannot have come from its content.
  expect(next.errorMessage).toContain(`「${fileName}」`)
})

it('a refusal, an edit meanwhile and a second click leave the open project alone', async () => {
  const { page, project, typeQuantity, quantity } = await openPrinterPage()
  // Both calls start before either can finish. The second is refused at once instead of waiting
  // for its turn.
  expect(
    await Promise.all([project.openCloudTask(taskNew), project.openCloudTask(taskNew)]),
  ).toEqual([{ ok: true }, { ok: false, code: 'BUSY' }])
  expect(await project.openCloudTask(taskRevoked)).toEqual({ ok: false, code: 'TASK_REVOKED' })
  // The edit comes once while the package is fetched and once later, while a backup is looked for.
  // The channel's name is typed as the quantity, so the last check shows that this very edit
  // survived. Clearing the dirty mark keeps the edit of the first round from counting as unsaved
  // in the second.
  for (const channel of ['cloud:openTask', 'autosave:check'] as const) {
    project.clearDirty()
    page.during(channel, () => typeQuantity(channel))
    expect(await project.openCloudTask(taskRevised)).toEqual({ ok: false, code: 'CANCELLED' })
    expect([quantity(), project.busy]).toEqual([channel, false])
  }
})

it('a start in the preview waits for the copy that is on its way', async () => {
  const { page, project } = await openPrinterPage()
  await project.openCloudTask(taskNew)
  const { updatePreview } = usePreviewLinkStore()
  let told: Promise<unknown> | undefined
  // The preview starts in the middle of the fetch and reads the source only once it is through.
  // Finding the revised task there proves that it waited for the opening.
  page.during('cloud:openTask', () => {
    told = updatePreview().then(() => project.cloudSource)
  })
  await project.openCloudTask(taskRevised)
  expect(await told).toMatchObject({ taskId: taskRevised })
})

it('a start in the preview does not wait for an answer to a question', async () => {
  const { page, project, typeQuantity } = await openPrinterPage()
  await project.openCloudTask(taskNew)
  typeQuantity('5')
  let told: Promise<unknown> | undefined
  // This time the opening is held up by the question about the typed 5. The preview has to get its
  // answer before the test awaits the opening, or the two could block each other.
  page.during('window:confirmSave', () => (told = usePreviewLinkStore().updatePreview()))
  const opening = project.openCloudTask(taskRevised)
  await expect.poll(() => told).toBeDefined()
  expect(await told).toBe('mainWindowAsking')
  await opening
})

it('a shared copy that is loaded from its file learns its state and its sheet as sent', async () => {
  const { project, typeQuantity } = await openPrinterPage()
  await project.openCloudDistribution(distributionRevised, 1)
  const path = project.filePath!
  await project.openCloudTask(taskNew)
  expect([project.sharedTemplate, await project.sharedHasPendingChanges()]).toEqual([null, false])

  // Opened as a plain file, the copy brings no package with it, so the record has to come from the
  // listing. That runs on after the opening, hence the poll.
  await project.openProject(path)
  await expect.poll(() => project.sharedTemplateUpdate).toMatchObject({ openedRevision: 1 })
  expect(await project.sharedHasPendingChanges()).toBe(false)
  typeQuantity('77')
  expect(await project.sharedHasPendingChanges()).toBe(true)
})

it('a copy is not rebound to its columns, even before any policy has locked it', async () => {
  const { project, sheet } = await openPrinterPage()
  const templates = useTemplateStore()
  // No component owns the binding check here, so it gets a scope of its own, and stopping that at
  // the end of the test stops its watchers.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const elements = () => templates.activeTemplate?.elements ?? []
  scope.run(() => useBindingCheck({ elements, columns: () => sheet.columns }))
  await project.openCloudDistribution(distributionRevised)
  const sent = elements()

  rewrite(project.filePath, ({ sheet: { columns } }) => {
    // Taking names from the end reverses them: A, B, C becomes C, B, A. The same names are all
    // still there but head other data, and the elements must nevertheless stay as they were sent.
    const names = columns.map(({ name }) => name)
    for (const column of columns) column.name = names.pop()!
  })
  await project.checkDisk()
  expect([project.warnings, elements()]).toEqual([[diskChangeTexts.updated], sent])
})
