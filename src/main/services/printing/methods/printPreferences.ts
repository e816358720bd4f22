import { isRecord } from '@/core/document/jsonRecord'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import {
  normalizePrintMethod,
  resolvePrintOutput,
  type PrintMethod,
  type PrintOutput,
} from '@/core/printing/printMethod'
import {
  parseTscAdvancedSettings,
  type TscAdvancedSettings,
} from '@/core/printing/tscAdvancedSettings'
import { printRules } from '@/config/printRules'
import type { SettingsStore } from '../../settings/settingsStore'

export interface PrintPreferences {
  printMethod: () => PrintMethod
  printOutputFor: (deviceName: string) => PrintOutput
  resolvePrinterDpi: () => number
  isRotated180: () => boolean
  /** Null for a printer that keeps its driver's settings. */
  advancedOptionsForPrinter: (printerName: string) => TscAdvancedSettings | null
}

/** Asks the settings at every use: the user may have changed them since the last label. */
export function createPrintPreferences(
  settings: Pick<SettingsStore, 'get'>,
  isWindows: boolean,
): PrintPreferences {
  const printMethod = () => normalizePrintMethod(settings.get(PREFERENCE_KEYS.printMethod))
  return {
    printMethod,
    printOutputFor: (deviceName) => resolvePrintOutput(printMethod(), deviceName, isWindows),
    resolvePrinterDpi() {
      const stored = settings.get(PREFERENCE_KEYS.printerDpi)
      return printRules.supportedPrinterDpi.find((dpi) => dpi === stored) ?? printRules.printerDpi
    },
    isRotated180: () => settings.get(PREFERENCE_KEYS.tscRotate180) === true,
    advancedOptionsForPrinter(printerName) {
      const stored = settings.get(PREFERENCE_KEYS.tscAdvancedByPrinter)
      const isKnown = isRecord(stored) && Object.hasOwn(stored, printerName)
      return isKnown ? parseTscAdvancedSettings(stored[printerName]) : null
    },
  }
}
