import { bindGraphics } from './graphicsCalls'
import { bindSpooler } from './spoolerCalls'
import type { WindowsPrinting } from './windowsPrinting'

/** Fails where the functions cannot be bound; the next call tries again. */
export type WindowsAccess = () => WindowsPrinting

/** Binds the functions at the first use. */
export function createWindowsAccess(): WindowsAccess {
  let bound: WindowsPrinting | null = null
  return () => (bound ??= { ...bindSpooler(), ...bindGraphics() })
}
