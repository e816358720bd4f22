import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useProjectStore } from './projectStore'
import { fileWith, openProjectPage } from './testing/openProjectPage'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }))
afterEach(() => void vi.useRealTimers())

const aSecond = () => vi.advanceTimersByTimeAsync(1000)

/** Opens a file, works in it, and loses the page. What the next one has recovered, if anything. */
async function workAndCrash(work: () => Promise<unknown>) {
  const { page, project } = await openProjectPage()
  await page.put('a.bvkp', fileWith('saved'))
  await project.initialize()
  await project.openProject(page.path('a.bvkp'))
  await work()
  project.dispose()
  page.crash()

  setActivePinia(createPinia())
  page.press('恢复')
  const next = useProjectStore()
  await next.initialize()
  const cell = useSheetStore().rows[0]?.cells[0]
  const element = useTemplateStore().templates[0]?.elements[0]?.source
  return page.questions.length > 0 && { cell, element }
}

it.each<{ name: string; work: () => Promise<unknown>; found: unknown }>([
  {
    name: 'an edit of the last second',
    async work() {
      useSheetStore().setCell(0, 0, '7')
      await aSecond()
    },
    found: { cell: '7' },
  },
  {
    name: 'an edit behind a backup',
    async work() {
      useSheetStore().setCell(0, 0, '7')
      await aSecond()
      await useProjectStore().autosaveNow()
      useTemplateStore().addElement('text', 1, 1)
      await aSecond()
    },
    found: { cell: '7', element: expect.objectContaining({ mode: 'static' }) },
  },
  {
    name: 'nothing of what was saved',
    async work() {
      useSheetStore().setCell(0, 0, '7')
      await aSecond()
      await useProjectStore().save()
    },
    found: false,
  },
])('a page that ends leaves $name', async ({ work, found }) => {
  expect(await workAndCrash(work)).toEqual(found)
})
