import type { PrintLog } from '../document/records'

export function assertPrinterName(printerName: string): void {
  if (printerName.trim() === '') {
    throw new Error('A printer name is required for a production record')
  }
}

export function hasSubmittedPieceMismatch(log: PrintLog): boolean {
  return log.plannedPieces !== log.submittedPieces
}

/** Of a job with several templates only the first counts. */
export function isMissingTemplate(log: PrintLog, templateIds: ReadonlySet<string>): boolean {
  return !templateIds.has(log.templateId)
}
