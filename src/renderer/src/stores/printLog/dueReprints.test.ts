import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { perProductColumn } from '@/core/productData/productColumns'
import { createProductLink } from '@/core/productData/productLink'
import { openProjectPage } from '../project/testing/openProjectPage'
import { sheetOf } from '../sheet/testing/openSheet'
import { useDueReprints } from './dueReprints'

const inFirstColumn = perProductColumn(() => 'A')

/** Two rows of product a and one of b were printed, and both products have changed. */
async function openDue() {
  const { project, sheet } = await openProjectPage()
  sheet.setSheet(sheetOf(['SKU号'], [['a'], ['b'], ['a'], ['c']]))
  const rowIds = sheet.rows.map(({ id }) => id)
  project.printLogs = [loggedJob({ rowIds })]
  const link = createProductLink([], null, null, inFirstColumn, '')
  const update = () => project.setProductLink({ ...link, reprintSkus: ['a', 'b'] })
  update()
  const print = (rowIndexes: number[], more = {}) => {
    const end = useDueReprints().begin()
    return () => {
      const rows = rowIndexes.map((index) => ({
        rowId: rowIds[index] ?? '',
        qtyCellAtStart: '1',
        plannedPieces: 1,
      }))
      end({ ...jobResult, status: 'completed', rows, ...more })
    }
  }
  const due = () =>
    useDueReprints()
      .dueRows()
      .map(({ rowIndex }) => rowIndex)
  return { update, print, due, skus: () => project.productLink?.reprintSkus }
}

it('has each printed row due until it is out again, and its product until all are', async () => {
  const { print, due, skus } = await openDue()
  expect(due()).toEqual([0, 1, 2])
  print([0, 3])()
  expect([due(), skus()]).toEqual([
    [1, 2],
    ['a', 'b'],
  ])
  print([2])()
  expect([due(), skus()]).toEqual([[1], ['b']])
})

it.each([
  ['was stopped', { status: 'stopped' }],
  ['had no label for the row', { rows: [] }],
])('keeps the rows of a job that %s', async (_, more) => {
  const { print, skus } = await openDue()
  print([0, 1, 2], more)()
  expect(skus()).toEqual(['a', 'b'])
})

it('keeps the rows of a job that began before the last product update', async () => {
  const { update, print, skus } = await openDue()
  const end = print([0, 1, 2])
  update()
  end()
  expect(skus()).toEqual(['a', 'b'])
})
