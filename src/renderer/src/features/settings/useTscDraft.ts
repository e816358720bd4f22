import { computed, shallowRef, watch } from 'vue'
import {
  DEFAULT_TSC_ADVANCED_SETTINGS,
  type TscAdvancedSettings,
} from '@/core/printing/tscAdvancedSettings'
import { useSettingsStore } from '@/stores/settings/settingsStore'

/** The unsaved TSPL options of one printer. Choosing another drops them. */
export function useTscDraft(printerName: () => string | null) {
  const settings = useSettingsStore()
  const stored = computed(() => settings.tscAdvancedForPrinter(printerName()))
  const chosenSource = shallowRef<boolean | null>(null)
  const edits = shallowRef<Partial<TscAdvancedSettings>>({})
  watch(
    printerName,
    () => {
      chosenSource.value = null
      edits.value = {}
    },
    { flush: 'sync' },
  )

  /** False: the printer keeps its driver's settings. */
  const tscEnabled = computed({
    get: () => chosenSource.value ?? stored.value !== null,
    set: (isEnabled) => (chosenSource.value = isEnabled),
  })
  const tscDraft = computed<TscAdvancedSettings>(() => ({
    ...(stored.value ?? DEFAULT_TSC_ADVANCED_SETTINGS),
    ...edits.value,
  }))

  function edit(change: Partial<TscAdvancedSettings>): void {
    edits.value = { ...edits.value, ...change }
  }

  /** False: refused or not written. */
  async function saveTsc(): Promise<boolean> {
    const name = printerName()
    if (name === null) return true
    return tscEnabled.value
      ? settings.setTscAdvancedForPrinter(name, tscDraft.value)
      : settings.clearTscAdvancedForPrinter(name)
  }

  return { tscEnabled, tscDraft, edit, saveTsc }
}
