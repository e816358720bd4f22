import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { openPage } from '@main/services/testing/openPage'
import { useSettingsStore } from './settingsStore'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  page = await openPage()
  setActivePinia(createPinia())
  return page.end
})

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
  await settings.load()
  expect([settings.loadFailed, settings.importMode, settings.guideLinesEnabled]).toEqual([
    true,
    'append',
    true,
  ])
})
