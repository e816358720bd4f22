import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { fileWith, openProjectPage } from '../project/testing/openProjectPage'
import { usePreviewLinkStore } from './previewLinkStore'

const record = { printLogs: [loggedJob()] }

it.each([
  {
    name: 'stays when somebody else saves the file',
    file: 'a.bvkp',
    text: fileWith('theirs', record),
    isShown: true,
  },
  { name: 'goes with its record', file: 'a.bvkp', text: fileWith('theirs'), isShown: false },
  {
    name: 'goes with its file',
    file: 'copy.bvkp',
    text: fileWith('theirs', record),
    isShown: false,
  },
])('a reprint in the preview $name', async ({ file, text, isShown }) => {
  const { page, project, sheet } = await openProjectPage()
  await page.put('a.bvkp', fileWith('ours', record))
  await project.initialize()
  await project.openProject(page.path('a.bvkp'))
  const { createPreviewSnapshot, openPreview, schedulePreviewSync, updatePreview } =
    usePreviewLinkStore()
  const takeReprint = vi.fn(() => ({
    ...createPreviewSnapshot(),
    purpose: 'reprint' as const,
    reprintOf: 'log',
  }))
  expect(await openPreview(takeReprint)).toBe(true)

  await page.put(file, text)
  if (file === 'a.bvkp') await project.checkDisk()
  else await project.openProject(page.path(file))
  await nextTick()
  expect(sheet.rows[0]?.cells).toEqual(['theirs'])
  takeReprint.mockClear()
  schedulePreviewSync()
  await updatePreview()
  expect(takeReprint).toHaveBeenCalledTimes(isShown ? 1 : 0)
})
