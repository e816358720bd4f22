/*
 * Mounts the help host with a stubbed bridge and follows the user from a command to the
 * diagnostics report. The first test goes through the about dialog, the saved path and a reveal
 * that fails; the second covers a report that could not be written.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { DiagnosticsExportResult } from '@bridge/records'
import { useCommandStore } from '@/stores/commands/commandStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { diagnosticsExportFailed, diagnosticsRevealFailed } from '@/utils/errorMessages'
import HelpHost from './HelpHost.vue'

const REPORT = '/桌面/诊断信息.txt'

/**
 * The caller decides how the export ends; revealing the file and asking for the version always
 * fail.
 */
function openHelp(answer: () => Promise<DiagnosticsExportResult>) {
  const diagnostics = {
    exportReport: vi.fn(answer),
    reveal: vi.fn(() => Promise.reject(new Error('no file manager'))),
  }
  vi.stubGlobal('api', {
    diagnostics,
    store: { get: async () => true },
    log: { write: async () => {} },
    system: { getAppVersion: () => Promise.reject(new Error('gone')) },
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  // A new Pinia per test has to be active before the first store is used.
  setActivePinia(createPinia())
  useProjectStore()
  mountComponent(HelpHost)
  return { ...diagnostics, commands: useCommandStore(), status: useStatusStore() }
}

it('leads from the about dialog to a report that knows no cell', async () => {
  const help = openHelp(async () => ({ status: 'saved', path: REPORT }))
  // The cells YR-2501 and 3 are there so that their absence from the report means something.
  useSheetStore().importRows('overwrite', ['款号', '数量'], [['YR-2501', '3']])
  useSheetStore().setQtyColumn('B')
  help.commands.run('about')
  // The version call was rejected, and the dialog opens all the same.
  await expect.element(page.getByText('版本 未知')).toBeVisible()
  await userEvent.click(byRole('about-export-diagnostics'))

  await expect.element(page.getByRole('dialog')).toHaveTextContent(REPORT)
  // Compares the whole argument, so an added field that carried a cell would fail here.
  expect(help.exportReport).toHaveBeenCalledExactlyOnceWith({
    filePath: null,
    rowCount: 1,
    columnNames: ['款号', '数量'],
    templateCount: 1,
    currentTemplate: { name: expect.any(String), elementCount: 0 },
    paperWidthMm: useProjectStore().label.width,
    paperHeightMm: useProjectStore().label.height,
    quantityColumn: { key: 'B', name: '数量' },
    barcodeColumn: null,
  })

  await userEvent.click(byRole('diagnostics-reveal'))
  // The path goes back unchanged, and the rejection shows up as a notice.
  expect([help.reveal.mock.calls, help.status.sheetNotice]).toEqual([
    [[REPORT]],
    diagnosticsRevealFailed,
  ])
  await userEvent.click(byRole('diagnostics-dismiss'))
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

it('says so when the report was not written', async () => {
  // This failure is an ordinary answer, not a rejected promise.
  const help = openHelp(async () => ({ status: 'failed', reason: 'WRITE_UNAVAILABLE' }))
  help.commands.run('exportDiagnostics')
  // The command does not hand back a promise to wait for, hence the polling.
  await expect.poll(() => help.status.sheetNotice).toBe(diagnosticsExportFailed)
})
