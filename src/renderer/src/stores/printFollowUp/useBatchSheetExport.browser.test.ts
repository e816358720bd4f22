import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { fileErrorMessage, unexpectedError } from '@/utils/errorMessages'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useBatchSheetExport } from './useBatchSheetExport'

const chosen = { ok: true, data: '/桌面/单.xlsx' }
const refused = { ok: false, error: { code: 'DISK_FULL' } }

afterEach(() => vi.unstubAllGlobals())

it.each([
  { name: 'saved', dialog: chosen, write: { ok: true }, text: '打印单已导出（2 行）：单.xlsx' },
  { name: 'cancelled', dialog: { ok: true, data: null }, text: undefined },
  { name: 'no dialog', dialog: refused, text: unexpectedError },
  {
    name: 'not written',
    dialog: chosen,
    write: refused,
    text: fileErrorMessage('DISK_FULL', '单.xlsx'),
  },
  { name: 'record gone', logId: 'old', text: scene.export.batchSheet.missing },
])(
  'tells how one export of two clicks ended: $name',
  async ({ dialog, write, logId = 'log', text }) => {
    const exportSheetDialog = vi.fn(async () => dialog)
    vi.stubGlobal('api', {
      file: { exportSheetDialog, writeSpreadsheet: async () => write },
      log: { write: async () => {} },
    })
    setActivePinia(createPinia())
    usePrintLogStore().append(loggedJob())
    const { busy, notice, exportLog } = useBatchSheetExport()
    await Promise.all([exportLog(logId), exportLog(logId)])
    expect([notice.value?.text, busy.value]).toEqual([text, false])
    expect(exportSheetDialog).toHaveBeenCalledTimes(dialog ? 1 : 0)
  },
)
