import { expect, it } from 'vitest'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { usePrintLogStore } from '../printLog/printLogStore'
import { openSheet } from '../sheet/testing/openSheet'

it('a record knows its columns after others have moved, and after their undo', () => {
  const { store: sheet } = openSheet(['条码', '颜色', '数量'])
  const printLog = usePrintLogStore()
  printLog.append(loggedJob({ barcodeColumnKey: 'A', qtyColumnKey: 'C' }))
  const keyAfter = (step: () => unknown) => {
    step()
    const { barcodeColumnKey, qtyColumnKey } = printLog.logs[0]!
    return barcodeColumnKey + qtyColumnKey
  }
  expect([
    keyAfter(() => sheet.insertColumns(0, 1)),
    keyAfter(() => sheet.deleteColumns([1])),
    keyAfter(sheet.undo),
    keyAfter(sheet.undo),
    keyAfter(sheet.redo),
    // Its job had a quantity column, even if that is gone.
    keyAfter(() => sheet.deleteColumns([3])),
    keyAfter(sheet.undo),
  ]).toEqual(['BD', 'C', 'BD', 'AC', 'BD', 'B-', 'BD'])
})
