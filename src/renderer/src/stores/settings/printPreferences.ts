import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import { PREFERENCE_KEYS as KEYS } from '@/core/preferenceKeys'
import { normalizePrintMethod } from '@/core/printing/printMethod'
import { printerDpiOf } from '@/core/printing/printSettings'
import { createNormalized, createPreference, createSwitch } from './preference'

const defaults = appConfig.preferenceDefaults

export function printPreferences() {
  const printerName = createPreference(KEYS.printerName, printerNameOf)
  const printerDpi = createNormalized(KEYS.printerDpi, printerDpiOf)
  const printMethod = createNormalized(KEYS.printMethod, normalizePrintMethod)
  const batchSize = createNormalized(KEYS.printBatchSize, batchSizeOf)
  const rotate180 = createSwitch(KEYS.tscRotate180, defaults.tscRotate180)
  const requirePreview = createSwitch(KEYS.requirePreview, defaults.requirePreview)
  const keepLogs = createSwitch(KEYS.keepPrintLogs, defaults.keepPrintLogs)
  const autoClear = createSwitch(KEYS.autoClearQtyAfterPrint, defaults.autoClearQtyAfterPrint)
  const printerRevision = ref(0)
  let followed = Promise.resolve()

  async function takePrinterName(): Promise<void> {
    const takeOver = await printerName.fetch().catch(() => null)
    takeOver?.()
  }

  return {
    /** Settles when the name that another window has chosen is known. */
    followed: () => followed,
    stored: [
      printerName,
      printerDpi,
      printMethod,
      batchSize,
      rotate180,
      requirePreview,
      keepLogs,
      autoClear,
    ],
    offered: {
      /** Only ever the user's choice, also when that printer is gone. */
      printerName: printerName.value,
      printerRevision: computed(() => printerRevision.value),
      setPrinterName(name: string): Promise<boolean> {
        printerRevision.value += 1
        return printerName.set(name)
      },
      /** Another window may have chosen one. */
      followPrinterName: () => void (followed = takePrinterName()),
      printerDpi: printerDpi.value,
      setPrinterDpi: printerDpi.set,
      printMethod: printMethod.value,
      setPrintMethod: printMethod.set,
      printBatchSize: batchSize.value,
      setPrintBatchSize: batchSize.set,
      tscRotate180: rotate180.value,
      setTscRotate180: rotate180.set,
      requirePreview: requirePreview.value,
      setRequirePreview: requirePreview.set,
      keepPrintLogs: keepLogs.value,
      setKeepPrintLogs: keepLogs.set,
      autoClearQtyAfterPrint: autoClear.value,
      setAutoClearQtyAfterPrint: autoClear.set,
    },
  }
}

function printerNameOf(stored: unknown): string | null {
  return typeof stored === 'string' && stored.trim() !== '' ? stored : null
}

function batchSizeOf(value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return defaults.printBatchSize
  const { min, max } = appConfig.printBatchSizeRange
  return Math.round(clamp(value, min, max))
}
