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
  { name: 'stays while it waits, also in the file opened again', isShown: true },
  { name: 'stays so when it was stopped', steps: ['start', 'stopped'], isShown: true },
  { name: 'that is done goes then', steps: ['start', 'completed'], isShown: false },
  {
    name: 'stays then while it prints again',
    steps: ['start', 'completed', 'start'],
    isShown: true,
  },
  {
    name: 'stays then behind one that is done',
    steps: ['start', 'choose', 'completed'],
    isShown: true,
  },
  {
    name: 'that is done goes with a load',
    steps: ['start', 'completed'],
    load: loadNewVersion,
    isShown: false,
  },
  {
    name: 'that is done stays when somebody else saves the file',
    steps: ['start', 'completed'],
    load: checkDisk,
    isShown: true,
  },
] as const)('a reprint in the preview $name', async (example) => {
  const { steps = [], theirs = record, load = openAgain, isShown } = example
  const opened = await openProjectPage()
  const { page, project, sheet } = opened
  await page.put('a.bvkp', fileWith('ours', record))
  await project.initialize()
  await openAgain(opened)
  const { createPreviewSnapshot, openPreview, schedulePreviewSync, updatePreview } =
    usePreviewLinkStore()
  const reprint = { purpose: 'reprint', reprintOf: 'log' } as const
  const takeReprint = vi.fn(() => ({ ...createPreviewSnapshot(), ...reprint }))
  for (const step of ['choose', ...steps]) {
    if (step === 'choose') expect(await openPreview(() => takeReprint())).toBe(true)
    else if (step === 'start') await updatePreview()
    else page.window.send('preview:onJobResult', { ...jobResult, status: step, ...reprint })
  }

  await page.put('a.bvkp', fileWith('theirs', theirs))
  await load(opened)
  await nextTick()
  expect(sheet.rows[0]?.cells).toEqual(['theirs'])
  takeReprint.mockClear()
  schedulePreviewSync()
  await updatePreview()
  expect(takeReprint).toHaveBeenCalledTimes(isShown ? 1 : 0)
})
