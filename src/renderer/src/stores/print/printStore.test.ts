import { expect, it } from 'vitest'
import { openSheet } from '../sheet/testing/openSheet'
import { usePrintStore } from './printStore'

it('counts the rows in the print range when asked, and leads to the first faulty one', () => {
  const { store: sheet } = openSheet(['数量'], ['9'], ['2'], ['x'], [''], ['x'])
  const print = usePrintStore()
  sheet.setQtyColumn('A')
  sheet.setPrintRange('rows', 3, 5)
  print.refreshStats()
  expect([print.totalPieces, print.rangeRowIndexes, print.skippedRowIndexes]).toEqual([
    2,
    [1, 2, 3],
    [3],
  ])

  const located: number[] = []
  const forgetFirst = print.onRowLocation(() => {})
  print.onRowLocation((rowIndex) => located.push(rowIndex))
  forgetFirst()
  expect([print.locateFirstRow('abnormal'), located]).toEqual([true, [2]])
})
