import { computed, reactive, ref, shallowRef, watch, type WritableComputedRef } from 'vue'
import {
  isTsplPrinterName,
  rendererIsWindows,
  resolvePrintOutput,
} from '@/core/printing/printMethod'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useTscDraft } from './useTscDraft'

export type SettingsDraft = ReturnType<typeof useSettingsDraft>

/** What the settings dialog shows and has not written yet. */
export function useSettingsDraft() {
  const settings = useSettingsStore()
  const proposedPrinter = ref<string | null>(null)
  watch(
    () => settings.printers,
    (printers) => {
      proposedPrinter.value ??= printers.find(({ isDefault }) => isDefault)?.name ?? null
    },
    { immediate: true },
  )

  const values = reactive({
    printerName: pending(() => settings.printerName ?? proposedPrinter.value),
    requirePreview: pending(() => settings.requirePreview),
    keepPrintLogs: pending(() => settings.keepPrintLogs),
    autoClearQtyAfterPrint: pending(() => settings.autoClearQtyAfterPrint),
    printBatchSize: pending(() => settings.printBatchSize),
    printerDpi: pending(() => settings.printerDpi),
    printMethod: pending(() => settings.printMethod),
    tscRotate180: pending(() => settings.tscRotate180),
    autosaveMinutes: pending(() => settings.autosaveMinutes),
    firstRowIsHeader: pending(() => settings.importFirstRowIsHeader),
    importMode: pending(() => settings.importMode),
    snapEnabled: pending(() => settings.snapEnabled),
  })
  const output = computed(() =>
    resolvePrintOutput(values.printMethod, values.printerName ?? '', rendererIsWindows()),
  )
  const tscVisible = computed(() => {
    const name = values.printerName
    return name !== null && (isTsplPrinterName(name) || output.value === 'tspl')
  })
  const tsc = useTscDraft(() => values.printerName)

  /** The TSPL options and what they are sent with: all that a test page depends on. */
  async function saveOutput(): Promise<{ isTscSaved: boolean; isRestSaved: boolean }> {
    // Written before they are read, untouched values would be the factory's.
    await settings.load()
    const isTscSaved = !tscVisible.value || (await tsc.saveTsc())
    const isRestSaved = await allWritten([
      values.printerName === null || settings.setPrinterName(values.printerName),
      settings.setPrintMethod(values.printMethod),
      settings.setPrinterDpi(values.printerDpi),
      settings.setTscRotate180(values.tscRotate180),
    ])
    return { isTscSaved, isRestSaved }
  }

  async function saveAll(): ReturnType<typeof saveOutput> {
    const { isTscSaved, isRestSaved } = await saveOutput()
    const areOthersSaved = await allWritten([
      settings.setRequirePreview(values.requirePreview),
      settings.setKeepPrintLogs(values.keepPrintLogs),
      settings.setAutoClearQtyAfterPrint(values.autoClearQtyAfterPrint),
      settings.setPrintBatchSize(values.printBatchSize),
      settings.setAutosaveMinutes(values.autosaveMinutes),
      settings.setImportFirstRowIsHeader(values.firstRowIsHeader),
      settings.setImportMode(values.importMode),
      settings.setSnapEnabled(values.snapEnabled),
    ])
    return { isTscSaved, isRestSaved: isRestSaved && areOthersSaved }
  }

  return { values, output, tscVisible, tsc, saveOutput, saveAll }
}

/** Follows the stored value until the user changes it: the dialog may open before that is read. */
function pending<T>(stored: () => T): WritableComputedRef<T> {
  const edit = shallowRef<{ value: T } | null>(null)
  return computed({
    get: () => (edit.value ? edit.value.value : stored()),
    set: (value) => (edit.value = { value }),
  })
}

async function allWritten(writes: readonly (Promise<boolean> | true)[]): Promise<boolean> {
  return (await Promise.all(writes)).every(Boolean)
}
