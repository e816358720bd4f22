import type { PrinterFacts } from './cloudPaths'

/** What the current identity may do with the open content. */
export interface PrinterPolicy {
  /** The label design is locked, and files are written only where a print operator may. */
  isPrinterMode: boolean
  canEditQty: boolean
  canExport: boolean
}

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

export async function currentFacts(): Promise<PrinterFacts> {
  return { identity: 'local', cloudRoot: null }
}

/** Only accounts are restricted. */
export async function currentPolicy(): Promise<PrinterPolicy> {
  return UNRESTRICTED
}

/** Called with every project text that the page opens; only cloud content is kept track of. */
export const noteOpenedContent: (projectText: string | null) => void = () => {}

/** The text that refuses a print, or null when it may go on. */
export const printBlockedReason: () => Promise<string | null> = async () => null
