/*
 * Runs exports and direct prints against an opened project and checks that both refuse the same
 * labels with the same words. It also covers a project that is replaced while its export is still
 * drawing.
 */
import { expect, it } from 'vitest'
import type { ElementSource } from '@/core/document/records'
import { useDirectPrint } from '@/stores/print/directPrint'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { orderProject } from '@/testing/orderProject'
import { useLabelExport } from './useLabelExport'

const COMMON = {
  prefix: '',
  suffix: '',
  emptyBehavior: 'blank',
  columnKey: '',
  columnName: '',
} as const

// Each source is valid in type but beyond what can be printed: 5000 digits, or an offset past the
// calendar.
it.each<{ source: ElementSource; says: string }>([
  {
    source: { ...COMMON, mode: 'serial', start: 1, step: 1, padLength: 5000, increment: 'piece' },
    says: '第 3 行：流水号位数不能超过 1000，当前值 5000。请到「模板设计」里改正。',
  },
  {
    source: { ...COMMON, mode: 'date', format: 'YYYY', offsetDays: 1e12 },
    says: '第 3 行：日期偏移 1000000000000 天超出了日历的范围。请到「模板设计」里改正。',
  },
])('an export and a job both say "$says"', async ({ source, says }) => {
  const project = orderProject([
    ['甲', 'A1', '0'],
    ['乙', 'A2', '1'],
  ])
  project.templates[0]!.elements[0]!.source = source
  const { batches } = await openPrintingPage(project)
  // The first entry is row 2, so row 3 is the second one.
  const range = { rangeMode: 'rows', rangeStart: 3, rangeEnd: 3 } as const
  const exported = await useLabelExport().exportLabels({ format: 'pdf', range })
  expect(exported).toMatchObject({ status: 'blocked', message: says })

  const direct = useDirectPrint()
  await direct.start()
  // The empty list of batches proves that nothing reached the printer.
  expect([direct.progress.failureReason, direct.isUnderWay, batches]).toEqual([says, false, []])
})

it('the labels of a project that another one replaces meanwhile are not offered', async () => {
  // Enough rows that the drawing should still be under way when the other project opens.
  const rows = Array.from({ length: 300 }, (_, row) => ['甲', `A${row}`, '1'])
  const { open } = await openPrintingPage(orderProject(rows))
  // Not awaited here, because the project has to change while this promise is pending.
  const exporting = useLabelExport().exportLabels({ format: 'pdf' })
  await open(orderProject([['乙', 'B1', '1']]))
  expect(await exporting).toMatchObject({ status: 'canceled', message: null })
})

it('a barcode of metres is neither exported nor printed', async () => {
  const project = orderProject([['甲', 'A1', '1']])
  // Only the bar height is out of bounds, so the refusal comes from the drawn size and not from
  // the value.
  Object.assign(project.templates[0]!.elements[1]!.barcode!, { fit: 'module', barHeight: 5000 })
  const { batches } = await openPrintingPage(project)
  const { message } = await useLabelExport().exportLabels({ format: 'png' })
  expect(message).toMatch(/^第 2 行：条码尺寸过大，无法绘制/)

  const direct = useDirectPrint()
  await direct.start()
  expect([direct.feedback, batches]).toEqual([expect.stringMatching(/^第 2 行：/), []])
})
