import type { PrinterPolicy } from '@bridge/cloud/cloudState'
import type { PrinterFacts } from './cloudPaths'

export const NO_SESSION: PrinterFacts = {
  identity: 'none',
  roleFacts: null,
  hasSession: false,
  userCacheRoot: null,
  cloudRoot: null,
}

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

type SessionSource = () => Promise<PrinterFacts>

let sessionSource: SessionSource | null = null

export function setPrinterSessionSource(source: SessionSource | null): void {
  sessionSource = source
}

export async function currentFacts(): Promise<PrinterFacts> {
  return (await sessionSource?.()) ?? NO_SESSION
}

/** Only accounts are restricted. */
export async function currentPolicy(): Promise<PrinterPolicy> {
  return UNRESTRICTED
}

/** Called with every project text that the page opens; only cloud content is kept track of. */
export const noteOpenedContent: (projectText: string | null) => void = () => {}

/** The text that refuses a print, or null when it may go on. */
export const printBlockedReason: () => Promise<string | null> = async () => null
