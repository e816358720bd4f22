import type { PrintLog, PrintRowSnapshot } from '../document/records'
import { clone } from '../identifiers'
import type { JobSerial } from '../serial/jobSerial'

export type PrintLogOutcome = Pick<PrintLog, 'status' | 'finishedAt' | 'submittedPieces'>

/** What is known of a job when it starts. */
export interface PrintLogContext extends Omit<
  PrintLog,
  keyof PrintLogOutcome | 'id' | 'serial' | 'scanCheck'
> {
  /** Asked for: the record gets another one when this is taken. */
  id?: string
  serial?: JobSerial | null
}

/** The fields stand in the order in which the project file keeps them. */
export function buildPrintLog(
  context: PrintLogContext & { id: string; rowSnapshots: PrintRowSnapshot[] },
  outcome: PrintLogOutcome,
): PrintLog {
  assertPrinterName(context.printerName)
  return clone({
    id: context.id,
    startedAt: context.startedAt,
    finishedAt: outcome.finishedAt,
    status: outcome.status,
    templateId: context.templateId,
    templateName: context.templateName,
    templates: context.templates,
    multiTemplateMode: context.multiTemplateMode,
    submissionOrder: context.submissionOrder,
    printerName: context.printerName,
    labelSize: context.labelSize,
    rangeMode: context.rangeMode,
    rowIds: context.rowIds,
    rowSnapshots: context.rowSnapshots,
    rowQuantities: context.rowQuantities,
    plannedPieces: context.plannedPieces,
    submittedPieces: outcome.submittedPieces,
    qtyColumnKey: context.qtyColumnKey,
    barcodeColumnKey: context.barcodeColumnKey,
    reprintOf: context.reprintOf,
    serial: context.serial ?? undefined,
  })
}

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
