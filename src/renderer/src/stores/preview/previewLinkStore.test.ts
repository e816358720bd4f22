import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { jobResult } from '@bridge/testing/jobResult'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { fileWith, openProjectPage, type ProjectPage } from '../project/testing/openProjectPage'
import { usePreviewLinkStore } from './previewLinkStore'

const record = { printLogs: [loggedJob()] }

const checkDisk = ({ project }: ProjectPage) => project.checkDisk()
const openAgain = ({ page, project }: ProjectPage) => project.openProject(page.path('a.bvkp'))

async function openCopy({ page, project }: ProjectPage) {
  await page.put('copy.bvkp', fileWith('theirs', record))
  return project.openProject(page.path('copy.bvkp'))
}

async function loadNewVersion({ project, sheet }: ProjectPage) {
  sheet.setCells([{ rowIndex: 0, colIndex: 0, value: 'unsaved' }])
  await project.checkDisk()
  return project.reloadDiskChange()
}

it.each([
  { name: 'stays when somebody else saves the file', load: checkDisk, isShown: true },
  { name: 'goes with its record', theirs: {}, load: checkDisk, isShown: false },
  { name: 'goes with its file', load: openCopy, isShown: false },
  { name: 'stays while it waits, also in the file opened again', load: openAgain, isShown: true },
  { name: 'stays so when it was stopped', end: 'stopped', load: openAgain, isShown: true },
  { name: 'that is done goes then', end: 'completed', load: openAgain, isShown: false },
  { name: 'that is done goes with a load', end: 'completed', load: loadNewVersion, isShown: false },
  {
    name: 'that is done stays when somebody else saves the file',
    end: 'completed',
    load: checkDisk,
    isShown: true,
  },
] as const)('a reprint in the preview $name', async ({ end, theirs = record, load, isShown }) => {
  const opened = await openProjectPage()
  const { page, project, sheet } = opened
  await page.put('a.bvkp', fileWith('ours', record))
  await project.initialize()
  await openAgain(opened)
  const { createPreviewSnapshot, noteJobEnd, openPreview, schedulePreviewSync, updatePreview } =
    usePreviewLinkStore()
  const takeReprint = vi.fn(() => ({
    ...createPreviewSnapshot(),
    purpose: 'reprint' as const,
    reprintOf: 'log',
  }))
  expect(await openPreview(takeReprint)).toBe(true)
  if (end) noteJobEnd({ ...jobResult, status: end, reprintOf: 'log' })

  await page.put('a.bvkp', fileWith('theirs', theirs))
  await load(opened)
  await nextTick()
  expect(sheet.rows[0]?.cells).toEqual(['theirs'])
  takeReprint.mockClear()
  schedulePreviewSync()
  await updatePreview()
  expect(takeReprint).toHaveBeenCalledTimes(isShown ? 1 : 0)
})
