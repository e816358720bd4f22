import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { TypedText } from '@/core/typedText'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useActivityStore } from '../ui/activityStore'
import { useProjectStore } from './projectStore'
import { fileWith, openProjectPage } from './testing/openProjectPage'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }))
afterEach(() => void vi.useRealTimers())

const aSecond = () => vi.advanceTimersByTimeAsync(1000)

/** Opens a file, works in it, and loses the page. What the next one has recovered, if anything. */
async function workAndCrash(work: (type: (text: TypedText | null) => void) => Promise<unknown>) {
  const { page, project } = await openProjectPage()
  await page.put('a.bvkp', fileWith('saved'))
  await project.initialize()
  await project.openProject(page.path('a.bvkp'))
  let typed: TypedText | null = null
  useActivityStore().editors.add({ isOpen: () => true, finish() {}, typed: () => typed })
  await work((text) => (typed = text))
  project.dispose()
  page.crash()

  setActivePinia(createPinia())
  page.press('恢复')
  const next = useProjectStore()
  await next.initialize()
  const [column] = useSheetStore().columns
  const cell = useSheetStore().rows[0]?.cells[0]
  const element = useTemplateStore().templates[0]?.elements[0]?.source
  next.dispose()
  return page.questions.length > 0 && { cell, column: column?.name, element }
}

const cell = (text: string) => ({ rowIndex: 0, colIndex: 0, text })

it.each<{ name: string; work: Parameters<typeof workAndCrash>[0]; found: unknown }>([
  {
    name: 'a text in an open cell',
    async work(type) {
      type(cell('12'))
      await aSecond()
    },
    found: { cell: '12', column: '货号' },
  },
  {
    name: 'an edit, with the name of a column in its editor',
    async work(type) {
      useSheetStore().setCell(0, 0, '7')
      await aSecond()
      type({ rowIndex: null, colIndex: 0, text: '款号' })
      await aSecond()
    },
    found: { cell: '7', column: '款号' },
  },
  {
    name: 'a text on the label, typed on behind a backup',
    async work(type) {
      useTemplateStore().addElement('text', 1, 1)
      const elementId = useTemplateStore().activeTemplate?.elements[0]?.id ?? ''
      type({ elementId, text: '手洗' })
      await aSecond()
      await useProjectStore().autosaveNow()
      await aSecond()
    },
    found: { cell: 'saved', column: '货号', element: expect.objectContaining({ value: '手洗' }) },
  },
  {
    name: 'no text that was given up',
    async work(type) {
      type(cell('12'))
      await aSecond()
      type(null)
      await aSecond()
    },
    found: false,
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
