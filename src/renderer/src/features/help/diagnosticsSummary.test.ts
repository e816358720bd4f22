/*
 * Feeds awkward headers through the sheet store into the summary and checks that the bridge's own
 * assertion accepts it.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { assertDiagnosticsSummary } from '@bridge/checks/diagnosticsSummary'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { createDiagnosticsSummary } from './diagnosticsSummary'

it('takes the names of a spreadsheet, whose headers may have several lines and any length', () => {
  setActivePinia(createPinia())
  const sheet = useSheetStore()
  // One header has a line break, which becomes a space; the other is one character over the 500
  // that are kept.
  sheet.importRows('overwrite', ['颜色\r\n分类', '长'.repeat(501)], [['红', '1']])
  sheet.setQtyColumn('A')
  const summary = createDiagnosticsSummary()
  expect(() => assertDiagnosticsSummary(summary)).not.toThrow()
  expect(summary).toMatchObject({
    columnNames: ['颜色 分类', '长'.repeat(500)],
    quantityColumn: { key: 'A', name: '颜色 分类' },
  })
})
