/*
 * Joins the preferences for printing, TSC options, label presets, autosave, import and editing
 * with the printer list in one Pinia store. The first load fetches all stored preferences and
 * applies them together; later changes go through each preference's own setter, which also writes
 * them. Values are exposed as computed refs, so a component cannot assign them directly.
 * printSettingsFor gathers what a print to a given device needs from the printing and TSC parts.
 */
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { PREFERENCE_KEYS as KEYS, SNAP_PREFERENCE_KEY } from '@/core/preferenceKeys'
import { rendererIsWindows, resolvePrintOutput } from '@/core/printing/printMethod'
import type { PrintSettings } from '@/core/printing/printSettings'
import { projectRef } from '../project/projectLife'
import { autosaveMinutes } from './autosaveMinutes'
import { labelPresetList } from './labelPresetList'
import { createPreference, createSwitch } from './preference'
import { printerList } from './printerList'
import { printPreferences } from './printPreferences'
import { tscOptions } from './tscOptions'

export type ImportMode = 'append' | 'overwrite'

const defaults = appConfig.preferenceDefaults

/** The preferences of this computer. Each is written as soon as it changes. */
export const useSettingsStore = defineStore('settings', () => {
  const printing = printPreferences()
  // Passed on as a function, so that the printer list and the TSC options use the name chosen at
  // the time they ask, not the one at setup.
  const chosenPrinter = () => printing.offered.printerName.value
  const printers = printerList(chosenPrinter)
  const tsc = tscOptions(chosenPrinter)
  const presets = labelPresetList()
  const autosave = autosaveMinutes()
  const importMode = createPreference(KEYS.importMode, importModeOf)
  const firstRowIsHeader = createSwitch(
    KEYS.importFirstRowIsHeader,
    defaults.importFirstRowIsHeader,
  )
  const matchByName = createSwitch(KEYS.importMatchColumnsByName, defaults.importMatchColumnsByName)
  const guideLines = createSwitch(KEYS.guideLinesEnabled, defaults.guideLinesEnabled)
  const snap = createSwitch(SNAP_PREFERENCE_KEY, defaults.snapEnabled)
  // refresh reads just what stands in this list; a preference left out would keep its default
  // after a start.
  const preferences = [
    ...printing.stored,
    ...tsc.stored,
    ...presets.stored,
    autosave,
    importMode,
    firstRowIsHeader,
    matchByName,
    guideLines,
    snap,
  ]
  const loaded = ref(false)
  const loadFailed = ref(false)
  const paperDialogOpen = projectRef(false)
  const settingsDialogOpen = ref(false)

  /** Reads them once per page; after a failure the defaults hold. */
  async function load(): Promise<void> {
    if (!loaded.value) await refresh()
    // A start may be pressed with the very click that brings this window to the front.
    await printing.followed()
  }

  /** For a window in which they are not changed, and which may stay open while they are. */
  async function refresh(): Promise<void> {
    try {
      // Each fetch must have answered before the first value changes. If one rejects, none is
      // applied, so stored and default values do not mix.
      const takeOver = await Promise.all(preferences.map((preference) => preference.fetch()))
      takeOver.forEach((take) => take())
      loadFailed.value = false
    } catch {
      // The values stay as they are: defaults on a first load, the last known ones on a later
      // refresh.
      loadFailed.value = true
    }
    // Set after a failure as well, so load does not try again; calling refresh does, and a success
    // there clears loadFailed.
    loaded.value = true
  }

  /** How labels reach a printer, as it is set now. */
  function printSettingsFor(deviceName: string): PrintSettings {
    // Resolution and rotation are the same for each device, while the output and the advanced
    // options depend on deviceName, which need not be the chosen printer.
    const { printMethod, printerDpi, tscRotate180 } = printing.offered
    return {
      output: resolvePrintOutput(printMethod.value, deviceName, rendererIsWindows()),
      dpi: printerDpi.value,
      rotate180: tscRotate180.value,
      advanced: tsc.offered.tscAdvancedForPrinter(deviceName),
    }
  }

  return {
    load,
    refresh,
    printSettingsFor,
    loaded: computed(() => loaded.value),
    loadFailed: computed(() => loadFailed.value),
    ...printing.offered,
    ...printers,
    ...tsc.offered,
    ...presets.offered,
    autosaveMinutes: autosave.value,
    autosaveIntervalMs: autosave.intervalMs,
    autosaveMinuteRange: computed(() => autosave.range),
    setAutosaveMinutes: autosave.set,
    importMode: importMode.value,
    setImportMode: importMode.set,
    importFirstRowIsHeader: firstRowIsHeader.value,
    setImportFirstRowIsHeader: firstRowIsHeader.set,
    importMatchColumnsByName: matchByName.value,
    /** The guide lines of the sheet's current cell. */
    guideLinesEnabled: guideLines.value,
    setGuideLinesEnabled: guideLines.set,
    snapEnabled: snap.value,
    setSnapEnabled: snap.set,

    paperDialogOpen: computed(() => paperDialogOpen.value),
    openPaperDialog: () => void (paperDialogOpen.value = true),
    closePaperDialog: () => void (paperDialogOpen.value = false),
    settingsDialogOpen: computed(() => settingsDialogOpen.value),
    openSettingsDialog(): void {
      settingsDialogOpen.value = true
      // The dialog opens without waiting for the printers' states; a failed load shows in
      // printerListFailed instead of rejecting.
      void printers.loadPrinters({ withStatus: true })
    },
    closeSettingsDialog: () => void (settingsDialogOpen.value = false),
  }
})

function importModeOf(stored: unknown): ImportMode {
  // An unknown word gives the default, so a stored 'replace' reads as 'append'.
  return stored === 'append' || stored === 'overwrite' ? stored : defaults.importMode
}
