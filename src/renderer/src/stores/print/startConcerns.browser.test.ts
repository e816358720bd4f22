import { expect, it, vi } from 'vitest'
import type { Project } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { useCommandStore } from '../commands/commandStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'

const ROW = ['羽绒服', 'SKU-1', '1']
const PREFERENCES = { autoClearQtyAfterPrint: false, keepPrintLogs: false }

async function openOrder(project: Project) {
  const { batches, batch, project: store, open } = await openPrintingPage(project, PREFERENCES)
  const direct = useDirectPrint()
  return {
    reopen: () => open(store.snapshot()),
    /** Answers what the start has asked, without its advice, and prints all the same. */
    async print(): Promise<string[]> {
      const index = batches.length
      void direct.start()
      await vi.waitUntil(() => !direct.starting, { interval: 2 })
      expect(direct.feedback).toBe(null)
      const asked = direct.closeQuestion()
      if (asked.length > 0) void direct.start(asked)
      await (await batch(index)).answer()
      return asked.flatMap(({ text }) => text.replace(/\n.*$/, '').split('\n'))
    },
  }
}

function withElement(project: Project, element: ReturnType<typeof newElement>): Project {
  project.templates[0]?.elements.push(element)
  return project
}

it('asks nothing about shirts without a colour, a text that ends in "…" or a frame over the edge', async () => {
  const long = '女式加厚连帽羽绒服中长款冬季新款修身保暖外套大码'.repeat(3)
  const { print } = await openOrder(
    withElement(
      orderProject([
        [long, 'SKU-1', '1'],
        ['', 'SKU-2', '1'],
      ]),
      newElement('rect', { x: 45, y: 2 }, { width: 20 }, []),
    ),
  )
  expect(await print()).toEqual([])
})

it('asks once about a field that is left blank for handwriting, until its template changes', async () => {
  const field = newElement('field', { x: 3, y: 2 }, { name: '手写', width: 20 }, [])
  const { print, reopen } = await openOrder(withElement(orderProject([ROW]), field))
  const question = ['「手写」还没有选数据列，标签上这个位置没有数据。']
  expect(await print()).toEqual(question)
  expect(await print()).toEqual([])
  useSheetStore().importRows('overwrite', ['数量', '条码', '品名'], [['1', 'SKU-2', '衬衫']])
  expect(await print()).toEqual([])
  await reopen()
  expect(await print()).toEqual([])
  useTemplateStore().updateElement(field.id, { x: 4 })
  expect(await print()).toEqual(question)
})

it('asks about blank paper at each start', async () => {
  const project = orderProject([ROW])
  project.templates[0]?.elements.splice(0)
  const { print } = await openOrder(project)
  const question = [expect.stringContaining('白纸')]
  expect([await print(), await print()]).toEqual([question, question])
})

it('asks about each text that the edge of the label cuts, and about none again', async () => {
  const binding = { columnBinding: { columnKey: 'A', columnName: '品名' } }
  const field = newElement('field', { x: 45, y: 2 }, { ...binding, name: '边上', width: 20 }, [])
  const { print } = await openOrder(withElement(orderProject([ROW, ROW]), field))
  const isCut = (row: number, text: string) =>
    expect.stringContaining(`第 ${row} 行的「边上」：「${text}」超出标签边缘`)
  expect(await print()).toEqual([expect.anything(), isCut(2, '羽绒服')])
  useSheetStore().setCell(1, 0, '羊绒大衣')
  expect(await print()).toEqual([expect.anything(), isCut(3, '羊绒大衣')])
  expect(await print()).toEqual([])
})

it.each([
  { range: 'checked', printed: ['a', 'b'] },
  { range: 'all', printed: ['a', 'b'] },
  { range: 'rows', printed: ['b'] },
] as const)(
  'prints what stands above the total in the range $range',
  async ({ range, printed }) => {
    const rows = [
      ['a', '1', '1'],
      ['b', '2', '1'],
      ['', '', '2'],
    ]
    const { sheet, batch } = await openPrintingPage(orderProject(rows), PREFERENCES)
    const direct = useDirectPrint()
    useCommandStore().add({ startPrint: { run: () => direct.start() } })
    sheet.setPrintRange(range, 3, 4)
    await direct.start()
    expect(direct.concerns).toMatchObject([{ actions: ['不打这些行'] }])
    direct.chooseAction({ concernId: 'empty-rows', action: 0 })
    expect(await batch(0)).toMatchObject({ pages: printed })
  },
)
