import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { autosaveMinutes } from './autosaveMinutes'
import { createPreference } from './preference'

type ImportMode = 'append' | 'overwrite'

const defaults = appConfig.preferenceDefaults

/** The preferences of this computer. Each is written as soon as it changes. */
export const useSettingsStore = defineStore('settings', () => {
  const autosave = autosaveMinutes()
  const importMode = createPreference('preferences.importMode', importModeOf)
  const importFirstRowIsHeader = createPreference(
    'preferences.importFirstRowIsHeader',
    booleanOr(defaults.importFirstRowIsHeader),
  )
  const guideLines = createPreference(
    'preferences.guideLinesEnabled',
    booleanOr(defaults.guideLinesEnabled),
  )
  const preferences = [autosave, importMode, importFirstRowIsHeader, guideLines]
  const loaded = ref(false)
  const loadFailed = ref(false)

  /** Once per page; after a failure the defaults hold. */
  async function load(): Promise<void> {
    if (loaded.value) return
    try {
      const takeOver = await Promise.all(preferences.map((preference) => preference.fetch()))
      takeOver.forEach((take) => take())
    } catch {
      loadFailed.value = true
    }
    loaded.value = true
  }

  return {
    load,
    loaded: computed(() => loaded.value),
    loadFailed: computed(() => loadFailed.value),
    autosaveMinutes: autosave.value,
    autosaveIntervalMs: autosave.intervalMs,
    setAutosaveMinutes: autosave.set,
    importMode: importMode.value,
    setImportMode: importMode.set,
    importFirstRowIsHeader: importFirstRowIsHeader.value,
    setImportFirstRowIsHeader: importFirstRowIsHeader.set,
    /** Of the sheet's current cell. */
    guideLinesEnabled: guideLines.value,
    setGuideLinesEnabled: guideLines.set,
  }
})

function booleanOr(fallback: boolean) {
  return (stored: unknown) => (typeof stored === 'boolean' ? stored : fallback)
}

function importModeOf(stored: unknown): ImportMode {
  return stored === 'append' || stored === 'overwrite' ? stored : defaults.importMode
}
