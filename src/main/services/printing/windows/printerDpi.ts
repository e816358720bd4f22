/*
 * Looks up a printer's vertical resolution through a short-lived device context and remembers it
 * by printer name for as long as the returned function lives.
 */
import { settled } from './settled'
import type { WindowsAccess } from './windowsAccess'

const LOGPIXELSY = 90

export type PrinterDpi = (printerName: string) => Promise<number | null>

/** Asks each printer once; one that does not answer is asked again. Null: not known. */
export function createPrinterDpi(access: WindowsAccess | null): PrinterDpi {
  const dpiCache = new Map<string, number>()
  return async (printerName) => {
    if (access === null) return null
    // An exception and a missing context both end as null, which is not stored. A stored value is
    // therefore greater than zero.
    const dpi = dpiCache.get(printerName) ?? (await readDpi(access, printerName).catch(() => null))
    if (dpi !== null) dpiCache.set(printerName, dpi)
    return dpi
  }
}

async function readDpi(access: WindowsAccess, printerName: string): Promise<number | null> {
  const windows = access()
  const context = await windows.CreateDCW(printerName, null)
  if (context === null) return null
  try {
    const dpi = await windows.GetDeviceCaps(context, LOGPIXELSY)
    return dpi > 0 ? dpi : null
  } finally {
    await settled(windows.DeleteDC(context))
  }
}
