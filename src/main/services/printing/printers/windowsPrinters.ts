/*
 * Turns the spooler's printer names into records; no answer counts as no printers, and states stay
 * null because this source gives none.
 */
import type { WindowsPrinting } from '../windows/windowsPrinting'
import type { SystemPrinter } from './describePrinter'

export async function readWindowsPrinters(windows: WindowsPrinting): Promise<SystemPrinter[]> {
  const names = (await windows.EnumPrintersW()) ?? []
  const defaultName = await windows.GetDefaultPrinterW()
  return names.map((name) => ({
    name,
    displayName: name,
    isDefault: name === defaultName,
    state: null,
    stateReasons: null,
  }))
}
