import { expect, it } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { useJobRest } from '../printLog/jobRest'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'

const order = (...lines: string[]) => lines.map((line) => line.split(' '))
const FIRST = order('a 1 2', 'b 2 3', 'c 3 1')

it.each([
  {
    name: 'a corrected table, which leaves out a line',
    next: order('a 1 2', 'b 2 5'),
    question:
      '后来加的表格和前面的有一部分相同，但没有第 4 行。现在开始，前面的第 2、3、4 行也会打，共 6 张。如果后来的是改过的表格，请点「只打后来的」。',
    printed: 'ab',
  },
  {
    name: 'a single corrected line',
    next: order('b 2 5'),
    question: '第 3 行在后来加的表格里又列了一遍。现在开始会两遍都打，多出 3 张。',
    printed: 'acb',
  },
  {
    name: 'another order with an article in common',
    next: order('x 7 1', 'y 8 1', 'c 3 4'),
    question: null,
    printed: 'abcxyc',
  },
  {
    name: 'another order that lists its articles twice, for two cartons',
    next: order('x 7 1', 'y 8 1', 'x 7 1', 'y 8 1'),
    question: null,
    printed: 'abcxyxy',
  },
])('$name below an order that is not printed yet', async ({ next, question, printed }) => {
  for (const way of ['import', 'paste'] as const) {
    const { sheet, batch } = await openPrintingPage(orderProject([]))
    const direct = useDirectPrint()
    const add = {
      import: (rows: string[][]) => sheet.importRows('append', ORDER_COLUMNS, rows),
      paste(rows: string[][]) {
        const firstRow = sheet.totalRows
        const patches = rows.flatMap((cells, index) =>
          cells.map((value, colIndex) => ({ rowIndex: firstRow + index, colIndex, value })),
        )
        sheet.pasteRegion(patches, rows.length)
      },
    }[way]
    add(FIRST)
    add(next)
    void direct.start()
    if (question) {
      await expect.poll(() => direct.concerns).toMatchObject([{ text: question }])
      direct.chooseAction({ concernId: 'tables-twice', action: 0 })
      void direct.start()
    }
    expect((await batch(0)).pages.join('')).toBe(printed)
  }
})

it('leaves nothing to print of a stopped job whose corrected table is out', async () => {
  const { project, sheet, batch, batches } = await openPrintingPage(orderProject([]))
  const direct = useDirectPrint()
  sheet.importRows('append', ORDER_COLUMNS, order('a 1 9', 'b 2 9'))
  void direct.start()
  const first = await batch(0)
  direct.stop()
  await first.answer()
  await expect.poll(() => direct.busy).toBe(false)
  const rest = useJobRest(() => project.printLogs[0] ?? null)
  expect(rest.value).toMatchObject({ pieces: 8 })

  sheet.importRows('append', ORDER_COLUMNS, order('A 1 9', 'B 2 9'))
  void direct.start()
  await expect.poll(() => direct.concerns).toMatchObject([{ id: 'tables-twice' }])
  direct.chooseAction({ concernId: 'tables-twice', action: 0 })
  void direct.start()
  await expect.poll(() => direct.concerns.length + batches.length).toBe(2)
  if (direct.concerns.length > 0) void direct.start(direct.closeQuestion())
  for (let index = 1; index === 1 || direct.busy; index++) await (await batch(index)).answer()
  expect(rest.value).toBeNull()
})
