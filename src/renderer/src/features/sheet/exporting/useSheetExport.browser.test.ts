import { read, utils } from '@e965/xlsx'
import { expect, it, vi } from 'vitest'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useActivityStore } from '@/stores/ui/activityStore'
import { useSheetExport } from './useSheetExport'

it('exports the sheet as a large undo leaves it, not half of that, before the window closes', async () => {
  const rows = Array.from({ length: 6000 }, () => ['旧'])
  const { store } = openSheet(['款号'], ...rows)
  store.setCells(rows.map((_, rowIndex) => ({ rowIndex, colIndex: 0, value: '新' })))
  const activity = useActivityStore()
  let written = ''
  vi.stubGlobal('api', {
    file: {
      async exportSheetDialog() {
        void store.undo()
        expect(store.historyBusy).toBe(true)
        return { ok: true, data: '/表.xlsx' }
      },
      async writeSpreadsheet(_path: string, workbook: string) {
        expect(activity.isSending()).toBe(true)
        written = workbook
        return { ok: true }
      },
    },
  })

  await useSheetExport({ showNotice() {}, hasFilters: () => false }).exportSheetToExcel()
  expect(activity.isSending()).toBe(false)
  const sheet = read(written, { type: 'base64' }).Sheets.Sheet1 ?? {}
  expect(new Set(utils.sheet_to_csv(sheet).split('\n'))).toEqual(new Set(['款号', '旧']))
})
