import { printRules } from '@/config/printRules'
import { isRecord } from '../document/jsonRecord'
import { PRINT_METHODS, type PrintOutput } from './printMethod'
import { parseTscAdvancedSettings, type TscAdvancedSettings } from './tscAdvancedSettings'

/**
 * How labels reach one printer. A job reads them once, when it starts, and keeps them to its end:
 * half a roll that stands on its head helps nobody.
 */
export interface PrintSettings {
  readonly output: PrintOutput
  /** Counts where the printer does not tell its own. */
  readonly dpi: number
  /** Only printers that take commands have this and the next. */
  readonly rotate180: boolean
  /** Null for a printer that keeps its driver's settings. */
  readonly advanced: TscAdvancedSettings | null
}

export function printerDpiOf(value: unknown): number {
  return supportedDpi(value) ?? printRules.printerDpi
}

/** Null when they are not whole. */
export function readPrintSettings(value: unknown): PrintSettings | null {
  if (!isRecord(value) || typeof value.rotate180 !== 'boolean') return null
  const output = PRINT_METHODS.find((method) => method === value.output)
  const dpi = supportedDpi(value.dpi)
  const advanced = value.advanced === null ? null : parseTscAdvancedSettings(value.advanced)
  if (!output || output === 'auto' || !dpi || (value.advanced !== null && !advanced)) return null
  return { output, dpi, rotate180: value.rotate180, advanced }
}

function supportedDpi(value: unknown): number | undefined {
  return printRules.supportedPrinterDpi.find((dpi) => dpi === value)
}
