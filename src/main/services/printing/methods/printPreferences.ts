/*
 * Turns raw values from the settings store into typed print settings. The method and the
 * resolution each have their own getter, and settingsFor combines both with the rotation and the
 * advanced entry stored under the printer's name. No value is kept between calls, so a batch that
 * needs steady settings must hold on to the object it was given.
 */
import { isRecord } from '@/core/document/jsonRecord'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import {
  normalizePrintMethod,
  resolvePrintOutput,
  type PrintMethod,
} from '@/core/printing/printMethod'
import { printerDpiOf, type PrintSettings } from '@/core/printing/printSettings'
import { parseTscAdvancedSettings } from '@/core/printing/tscAdvancedSettings'
import type { SettingsStore } from '../../settings/settingsStore'

export interface PrintPreferences {
  printMethod: () => PrintMethod
  printerDpi: () => number
  /** For a batch that brings none of its job. */
  settingsFor: (deviceName: string) => PrintSettings
}

/** Asks the settings at every use: the user may have changed them since the last job. */
export function createPrintPreferences(
  settings: Pick<SettingsStore, 'get'>,
  isWindows: boolean,
): PrintPreferences {
  const printMethod = () => normalizePrintMethod(settings.get(PREFERENCE_KEYS.printMethod))
  const printerDpi = () => printerDpiOf(settings.get(PREFERENCE_KEYS.printerDpi))
  return {
    printMethod,
    printerDpi,
    settingsFor(deviceName) {
      const byPrinter = settings.get(PREFERENCE_KEYS.tscAdvancedByPrinter)
      // The own-property test keeps a printer called "constructor" from matching something
      // inherited. An unknown printer gets null, not a parsed set of values.
      const isKnown = isRecord(byPrinter) && Object.hasOwn(byPrinter, deviceName)
      return {
        output: resolvePrintOutput(printMethod(), deviceName, isWindows),
        dpi: printerDpi(),
        rotate180: settings.get(PREFERENCE_KEYS.tscRotate180) === true,
        advanced: isKnown ? parseTscAdvancedSettings(byPrinter[deviceName]) : null,
      }
    },
  }
}
