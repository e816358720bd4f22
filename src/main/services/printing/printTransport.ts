/*
 * Chooses how a batch reaches its printer and binds the tools for that to the current system.
 * Whether Windows access is present decides the platform for the preferences, the printer list and
 * the sending of raw data alike. openSink then splits by output: printer commands go to the
 * command sink, and bitmaps to the Windows driver. Callers add their pages to the sink they get
 * and finish it.
 */
import type { PrintOutput } from '@/core/printing/printMethod'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { LogService } from '../log/logService'
import type { SettingsStore } from '../settings/settingsStore'
import { createPrintPreferences, type PrintPreferences } from './methods/printPreferences'
import { createPrinterList, type ListPrinters } from './printers/printerList'
import { openCommandSink } from './raw/commandSink'
import { sendRaw } from './raw/sendRaw'
import { createDriverSettings } from './tspl/driverSettings'
import type { PrintSink } from './types'
import { openGdiSink } from './windows/gdiSink'
import { createPrinterDpi } from './windows/printerDpi'
import type { WindowsAccess } from './windows/windowsAccess'

export interface PrintBatch {
  /** Trimmed. */
  deviceName: string
  /**
   * The legacy output has no sink, so the type keeps it out and openSink needs no branch for it.
   */
  output: Exclude<PrintOutput, 'legacy'>
  settings: PrintSettings
  widthMm: number
  heightMm: number
}

/** The ways from this computer to its printers. */
export interface PrintTransport {
  preferences: PrintPreferences
  openSink: (batch: PrintBatch) => Promise<PrintSink>
  listPrinters: ListPrinters
}

interface TransportServices {
  settings: Pick<SettingsStore, 'get'>
  log: Pick<LogService, 'info' | 'warn'>
  /** Null on every other system. */
  windows: WindowsAccess | null
}

export function createPrintTransport({
  settings,
  log,
  windows,
}: TransportServices): PrintTransport {
  const preferences = createPrintPreferences(settings, windows !== null)
  const commands = {
    log,
    queryPrinterDpi: createPrinterDpi(windows),
    readDriverSettings: createDriverSettings(windows),
    sendRaw: (deviceName: string, data: Buffer) => sendRaw(windows, deviceName, data),
  }
  return {
    preferences,
    listPrinters: createPrinterList(windows, log),
    async openSink({ output, ...batch }) {
      // Only this way passes the batch's settings on; the bitmap sink below gets just the name and
      // the size.
      if (output !== 'gdi') return openCommandSink(commands, { output, ...batch })
      const { deviceName, widthMm, heightMm } = batch
      // The function is async, so callers see this as a rejected promise, not as a throw at the
      // call.
      if (windows === null) throw new Error('通用位图打印只支持 Windows')
      return openGdiSink(windows(), deviceName, widthMm, heightMm)
    },
  }
}
