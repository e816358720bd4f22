import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import type { PrintLog } from '@/core/document/records'
import { labelTextsOf } from '@/core/printLogs/labelTexts'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { perProductColumn } from '@/core/productData/productColumns'
import { createProductLink } from '@/core/productData/productLink'
import { openProjectPage } from '../project/testing/openProjectPage'
import { sheetOf } from '../sheet/testing/openSheet'
import { useDueReprints } from './dueReprints'

const inFirstColumn = perProductColumn(() => 'A')

/** Two rows of product a and one of b were printed, two labels each, and both products have changed. */
async function openDue() {
  const { project, sheet } = await openProjectPage()
  sheet.setSheet(sheetOf(['SKU号'], [['a'], ['b'], ['a'], ['c']]))
  const { columns, rows } = sheet
  const templateId = project.templates[0]!.id
  const print = (rowIndexes: number[], pieces: number, more: Partial<PrintLog> = {}) => {
    const printed = rowIndexes.map((index) => rows[index]!)
    const log = loggedJob({
      id: `${project.printLogs.length}`,
      templateId,
      rowIds: printed.map(({ id }) => id),
      rowQuantities: printed.map(() => pieces),
      submittedPieces: printed.length * pieces,
      labelTexts: labelTextsOf(project.templates, { columns, rows: printed, qtyColumnKey: null }),
      ...more,
    })
    project.printLogs = [...project.printLogs, log]
    useDueReprints().settle()
  }
  print([0, 1, 2], 2, { labelTexts: undefined })
  const link = createProductLink([], null, null, inFirstColumn, '')
  project.setProductLink({ ...link, reprintSkus: ['a', 'b'] })
  const due = () => useDueReprints().rows.map(({ rowIndex }) => rowIndex)
  return { project, print, due, skus: () => project.productLink?.reprintSkus }
}

it('has each printed row due until as many new labels are out', async () => {
  const { print, due, skus } = await openDue()
  expect(due()).toEqual([0, 1, 2])
  print([0, 3], 2)
  expect([due(), skus()]).toEqual([
    [0, 1, 2],
    ['a', 'b'],
  ])
  const repeated = { reprintOf: '0' }
  print([0, 2], 1, repeated)
  expect(due()).toEqual([0, 1, 2])
  print([0, 2], 1, repeated)
  expect([due(), skus()]).toEqual([[1], ['b']])
})

it('has all rows of a product due whose old records list none', async () => {
  const { project, print, due } = await openDue()
  project.printLogs = []
  expect(due()).toEqual([0, 1, 2])
  print([0], 2)
  expect(due()).toEqual([1])
})

it('believes a reprint that leaves no record', async () => {
  const { project, skus } = await openDue()
  const rows = project.printLogs[0]!.rowIds.map((rowId) => {
    return { rowId, qtyCellAtStart: '2', plannedPieces: 2 }
  })
  useDueReprints().settle({ ...jobResult, rows, keepsLog: false })
  expect(skus()).toEqual(['a', 'b'])
  useDueReprints().settle({ ...jobResult, rows, keepsLog: false, status: 'completed' })
  expect(skus()).toEqual([])
})
