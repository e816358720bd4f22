import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { DEFAULT_TSC_ADVANCED_SETTINGS } from '@/core/printing/tscAdvancedSettings'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import SettingsDialog from './SettingsDialog.vue'

const TSC_KEY = 'preferences.tscAdvancedByPrinter'

afterEach(() => vi.unstubAllGlobals())

/** The settings are read only when the test says so. */
async function openDialog(stored: Record<string, unknown>) {
  const printers = ['Office', 'TSC '].map((name) => ({
    name,
    displayName: name,
    isDefault: name === 'Office',
    status: '',
  }))
  const printRaster = vi.fn(async (..._job: unknown[]) => ({ success: true, failureReason: null }))
  vi.stubGlobal('api', {
    store: {
      get: async (key: string) => stored[key],
      set: async (key: string, value: unknown) => void (stored[key] = value),
    },
    print: { listPrinters: async () => printers, printRaster },
    log: { write: async () => {} },
  })
  await Promise.all([page.viewport(1024, 700), loadLabelTools()])
  setActivePinia(createPinia())
  const onClose = vi.fn()
  mountComponent(SettingsDialog, { onClose })
  await expect.element(page.getByRole('radio', { name: /Office/ })).toBeChecked()
  return {
    onClose,
    printRaster,
    load: useSettingsStore().load,
    save: () => userEvent.click(byRole('settings-save')),
  }
}

it.each([true, false])(
  "opened before the settings were read, saves only the user's changes over them (read before saving: %s)",
  async (isRead) => {
    const own = {
      'preferences.printerName': 'TSC ',
      'preferences.requirePreview': true,
      'preferences.keepPrintLogs': false,
      'preferences.printerDpi': 300,
      'preferences.autosaveIntervalMs': 600_000,
      'preferences.importFirstRowIsHeader': false,
      'preferences.importMode': 'overwrite',
      'designer.snapEnabled': false,
      [TSC_KEY]: { TSC: { ...DEFAULT_TSC_ADVANCED_SETTINGS, density: 12 } },
    }
    const stored = { ...own, 'preferences.printBatchSize': 200 }
    const { onClose, load, save } = await openDialog(stored)
    await userEvent.fill(page.getByLabelText('每批提交张数'), '20')
    if (isRead) await load()
    await save()
    await expect.poll(() => onClose).toHaveBeenCalled()
    expect(stored).toMatchObject({ ...own, 'preferences.printBatchSize': 20 })
  },
)

it('keeps TSPL options for the printer that they were typed for, and refuses an odd speed', async () => {
  const stored: Record<string, unknown> = {}
  const { onClose, load, save } = await openDialog(stored)
  await load()
  expect(document.querySelector('[data-role="settings-tsc"]')).toBeNull()
  await userEvent.click(page.getByRole('radio', { name: /^TSC 推荐/ }))
  await userEvent.click(byRole('settings-tsc-software'))
  const speed = page.getByRole('textbox', { name: /^速度/ })
  await userEvent.fill(speed, '4.3')
  await save()
  await expect.element(page.getByText(scene.settingsDialog.saveFailed)).toBeVisible()
  expect([onClose.mock.calls, stored[TSC_KEY]]).toEqual([[], undefined])

  await userEvent.fill(speed, '4.5')
  await save()
  await expect
    .poll(() => stored[TSC_KEY])
    .toEqual({ TSC: { ...DEFAULT_TSC_ADVANCED_SETTINGS, speed: 4.5 } })

  await userEvent.click(byRole('settings-tsc-computer'))
  await save()
  await expect.poll(() => stored[TSC_KEY]).toEqual({})
})

it('prints the test page by what the dialog shows', async () => {
  const { load, printRaster } = await openDialog({})
  await load()
  await userEvent.click(page.getByRole('radio', { name: /^TSC 推荐/ }))
  await userEvent.click(page.getByLabelText(scene.settingsDialog.printerDpiLabel))
  await page.getByText('300 dpi', { exact: true }).click()
  await userEvent.click(byRole('settings-test-page'))
  await expect
    // The first one loads the barcode encoder.
    .poll(() => printRaster.mock.lastCall?.slice(-1), { timeout: 10_000 })
    .toMatchObject([{ settings: { output: 'tspl', dpi: 300 } }])
  expect(printRaster.mock.lastCall?.[0]).toContain('300dpi')
})
