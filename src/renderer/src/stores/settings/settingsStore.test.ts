/*
 * Runs the settings store on a test page whose settings can be filled beforehand, read back and
 * made to fail. Most cases store something, create the store, call load and compare what it
 * exposes; the others call setters and check both their answers and what was written. The printer
 * case puts its own api in place to decide what each load of the list answers.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { openPage } from '@main/services/testing/openPage'
import { useSettingsStore } from './settingsStore'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  // Vitest calls the function returned below after the test, so each page is ended, and a new
  // Pinia gives each test a store that has loaded nothing yet.
  page = await openPage()
  setActivePinia(createPinia())
  return page.end
})

// 150,000 ms is 2.5 minutes and rounds to 3; 0 rises to the minimum of 1, and 5,000,000, about 83
// minutes, falls to 30. The text '60000' is no number, so the default of 3 holds.
it.each([
  { stored: 90_000, minutes: 2 },
  { stored: 150_000, minutes: 3 },
  { stored: 0, minutes: 1 },
  { stored: 5_000_000, minutes: 30 },
  { stored: '60000', minutes: 3 },
])('an autosave interval of $stored ms counts as $minutes minutes', async ({ stored, minutes }) => {
  page.settings.set('preferences.autosaveIntervalMs', stored)
  const settings = useSettingsStore()
  await settings.load()
  expect(settings.autosaveMinutes).toBe(minutes)
})

it('takes what makes sense and writes each change at once', async () => {
  page.settings.set('preferences', { importMode: 'replace', guideLinesEnabled: false })
  const settings = useSettingsStore()
  await settings.load()
  expect([
    settings.importMode,
    settings.guideLinesEnabled,
    settings.importFirstRowIsHeader,
  ]).toEqual(['append', false, true])
  expect(await settings.setImportMode('overwrite')).toBe(true)
  expect(await settings.setAutosaveMinutes(2.4)).toBe(true)
  // The header switch was read as its default but is not written; only the two settings that were
  // set differ from what was stored, with 2.4 minutes rounded to 2.
  expect(page.settings.get('preferences')).toEqual({
    importMode: 'overwrite',
    guideLinesEnabled: false,
    autosaveIntervalMs: 120_000,
  })
})

it('keeps every default when the settings cannot be read', async () => {
  page.settings.set('preferences', { importMode: 'overwrite', guideLinesEnabled: false })
  page.during('store:get', () => {
    throw new Error('gone')
  })
  const settings = useSettingsStore()
  await settings.load()
  // loaded is set after a failure too, so this second load reads nothing and loadFailed stays
  // true.
  await settings.load()
  expect([settings.loadFailed, settings.importMode, settings.guideLinesEnabled]).toEqual([
    true,
    'append',
    true,
  ])
})

it.each([
  { key: 'printerName', stored: '  ', read: null },
  { key: 'printBatchSize', stored: 9, read: 10 },
  { key: 'printBatchSize', stored: 10.5, read: 11 },
  { key: 'printBatchSize', stored: '20', read: 50 },
  { key: 'printerDpi', stored: 600, read: 203 },
  { key: 'printMethod', stored: 'tsc', read: 'tspl' },
] as const)('reads $stored as the $key $read', async ({ key, stored, read }) => {
  page.settings.set(`preferences.${key}`, stored)
  const settings = useSettingsStore()
  await settings.load()
  expect(settings[key]).toBe(read)
})

it('shows a preset only once it is written', async () => {
  const settings = useSettingsStore()
  // The entries are awaited in turn, so each call meets the list that the one before left: ' tag '
  // is stored as 'tag' and makes the second a duplicate. The name 'wide' is fine, but its size is
  // refused. Deleting index 0 leaves 'Tag' alone.
  const results = [
    await settings.saveLabelPreset(' tag ', 45, 100),
    await settings.saveLabelPreset('tag', 40, 30),
    await settings.saveLabelPreset('Tag', 40, 30),
    await settings.saveLabelPreset('wide', 120, 30),
    await settings.deleteLabelPreset(0),
    await settings.deleteLabelPreset(-1),
  ]
  page.during('store:set', () => {
    throw new Error('disk full')
  })
  results.push(await settings.saveLabelPreset('lost', 40, 30))
  expect(results).toEqual(['ok', 'duplicate', 'ok', 'emptyName', true, false, 'writeFailed'])
  expect(settings.labelPresets).toEqual([{ name: 'Tag', width: 40, height: 30 }])
  expect(page.settings.get('labelPresets')).toEqual(settings.labelPresets)
})

it('keeps what it knows of the printers through a quick load and a failed one', async () => {
  const settings = useSettingsStore()
  const state = () => [settings.printerNamesForPrecheck, settings.printerMissing]
  await settings.setPrinterName('gone')
  expect(state()).toEqual([['gone'], false])

  const printer = { name: 'TSC', displayName: 'TSC', isDefault: true, status: '缺纸' }
  const listPrinters = vi.fn().mockResolvedValueOnce([printer])
  listPrinters.mockResolvedValueOnce([{ ...printer, isDefault: false, status: '' }])
  listPrinters.mockRejectedValueOnce(new Error('no answer'))
  Object.defineProperty(globalThis, 'api', { value: { print: { listPrinters } } })
  await settings.loadPrinters({ withStatus: true })
  // This quick answer has another default flag and an empty status, yet the flag and status of the
  // full load must stay, as the last check shows.
  await settings.loadPrinters()
  expect(state()).toEqual([['TSC'], true])
  // After this failure the old list stays but no longer counts as known, so 'gone' is not reported
  // missing.
  await settings.loadPrinters()
  expect([settings.printers, settings.printerListFailed, ...state()]).toEqual([
    [printer],
    true,
    ['TSC'],
    false,
  ])
})
