/*
 * Builds the printing preferences and hands them out twice: as a stored list that the settings
 * store loads together, and as the refs and setters it offers. The resolution, the method and the
 * batch size are normalized both when read and when set; the switches are checked only when read.
 * The printer name can also be read again on its own, and followed lets a caller wait for that
 * read.
 */
import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import { PREFERENCE_KEYS as KEYS } from '@/core/preferenceKeys'
import { normalizePrintMethod } from '@/core/printing/printMethod'
import { printerDpiOf } from '@/core/printing/printSettings'
import { createNormalized, createPreference, createSwitch } from './preference'

const defaults = appConfig.preferenceDefaults

export function printPreferences() {
  const preferences = {
    printerName: createPreference(KEYS.printerName, printerNameOf),
    printerDpi: createNormalized(KEYS.printerDpi, printerDpiOf),
    printMethod: createNormalized(KEYS.printMethod, normalizePrintMethod),
    batchSize: createNormalized(KEYS.printBatchSize, batchSizeOf),
    rotate180: createSwitch(KEYS.tscRotate180, defaults.tscRotate180),
    requirePreview: createSwitch(KEYS.requirePreview, defaults.requirePreview),
    keepLogs: createSwitch(KEYS.keepPrintLogs, defaults.keepPrintLogs),
    autoClear: createSwitch(KEYS.autoClearQtyAfterPrint, defaults.autoClearQtyAfterPrint),
  }
  // Goes up with each call of setPrinterName, even for the same name or when the write fails; a
  // name taken from another window leaves it alone.
  const printerRevision = ref(0)
  // The latest read begun by followPrinterName. It starts out settled, so waiting for it before
  // any such read holds nothing up.
  let followed = Promise.resolve()

  async function takePrinterName(): Promise<void> {
    // A failed read becomes null, so the known name stays and load, which awaits this without a
    // catch, does not reject.
    const takeOver = await preferences.printerName.fetch().catch(() => null)
    takeOver?.()
  }

  return {
    /** Settles when the name that another window has chosen is known. */
    followed: () => followed,
    stored: Object.values(preferences),
    offered: {
      /** Only ever the user's choice, also when that printer is gone. */
      printerName: preferences.printerName.value,
      printerRevision: computed(() => printerRevision.value),
      setPrinterName(name: string): Promise<boolean> {
        printerRevision.value += 1
        return preferences.printerName.set(name)
      },
      /** Another window may have chosen one. */
      followPrinterName: () => void (followed = takePrinterName()),
      printerDpi: preferences.printerDpi.value,
      setPrinterDpi: preferences.printerDpi.set,
      printMethod: preferences.printMethod.value,
      setPrintMethod: preferences.printMethod.set,
      printBatchSize: preferences.batchSize.value,
      setPrintBatchSize: preferences.batchSize.set,
      tscRotate180: preferences.rotate180.value,
      setTscRotate180: preferences.rotate180.set,
      requirePreview: preferences.requirePreview.value,
      setRequirePreview: preferences.requirePreview.set,
      keepPrintLogs: preferences.keepLogs.value,
      setKeepPrintLogs: preferences.keepLogs.set,
      autoClearQtyAfterPrint: preferences.autoClear.value,
      setAutoClearQtyAfterPrint: preferences.autoClear.set,
    },
  }
}

function printerNameOf(stored: unknown): string | null {
  // Trimming serves only to detect a blank name; the name itself is kept as stored.
  return typeof stored === 'string' && stored.trim() !== '' ? stored : null
}

function batchSizeOf(value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return defaults.printBatchSize
  const { min, max } = appConfig.printBatchSizeRange
  // The range comes first, then the rounding: 9 is raised to 10, and 10.5 becomes 11.
  return Math.round(clamp(value, min, max))
}
