import { expect, it, onTestFinished } from 'vitest'
import { effectScope } from 'vue'
import { ok } from '@bridge/cloud/cloudResult'
import { useCloud } from '@/stores/cloud/useCloud'
import { useDirectPrint } from '@/stores/print/directPrint'
import { usePrintStore } from '@/stores/print/printStore'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { orderProject } from '@/testing/orderProject'
import { useTaskBanner } from './useTaskBanner'

type Page = Awaited<ReturnType<typeof openPrintingPage>>

const COPY = { teamId: 't', userId: 'u', templateVersionId: 'v', datasetVersionId: 'd' }
const ORDER = [
  ['a', '1', '12'],
  ['b', '2', '6'],
  ['c', '3', '7'],
]

it.each<{
  name: string
  clears?: boolean
  templateIds?: string[]
  change?: (page: Page) => void
  printed: number
  due: number | null
}>([
  { name: 'nobody has printed the rest', printed: 10, due: null },
  { name: 'others have printed the rest', printed: 25, due: 15 },
  {
    name: 'others have printed the rest, which the sheet holds',
    clears: true,
    printed: 25,
    due: 15,
  },
  {
    name: 'a changed quantity makes the next start print all',
    change: ({ sheet }) => sheet.setCell(2, 2, '8'),
    printed: 25,
    due: 26,
  },
  {
    name: 'another template has not printed yet',
    change: () => usePrintStore().setSelectedTemplateIds(['template_0', 'template_1']),
    printed: 25,
    due: 50,
  },
  {
    name: 'quantities that change places make the next start print all',
    clears: true,
    templateIds: ['template_0', 'template_1'],
    change: ({ sheet }) =>
      sheet.setCells([
        { rowIndex: 1, colIndex: 2, value: '7' },
        { rowIndex: 2, colIndex: 2, value: '6' },
      ]),
    printed: 25,
    due: 50,
  },
])(
  'tells after a stop what the next start repeats: $name',
  async ({ clears = false, templateIds = [], change, ...task }) => {
    const cloud = { kind: 'task', taskId: 'task', revision: 1, ...COPY }
    const project = { ...orderProject(ORDER, ['吊牌', '洗标']), cloud }
    const page = await openPrintingPage(project, { autoClearQtyAfterPrint: clears })
    usePrintStore().setSelectedTemplateIds(templateIds)
    void useDirectPrint().start()
    const batch = await page.batch(0)
    useDirectPrint().stop()
    await batch.answer()

    const latest = {
      id: 'task',
      revision: 1,
      status: 'active',
      plannedPieces: 25,
      printedPieces: task.printed,
    }
    Object.assign(api, { cloud: { listTasks: async () => ok([latest]) } })
    await useCloud().refreshTasks()
    const scope = effectScope()
    onTestFinished(() => scope.stop())
    const surplus = scope.run(useTaskBanner)?.surplus
    // It is on the screen already when the sheet changes.
    void surplus?.value
    change?.(page)
    expect(surplus?.value).toBe(
      task.due && `这个任务预填 25 张，已经打了 25 张。现在开始会再打 ${task.due} 张。`,
    )
  },
)
