/*
 * Turns the report of a job into the record that the project keeps, and answers small questions
 * about records and printer names. `printLogOf` splits the report's rows into lists that share one
 * index, so `rowIds[i]` and `rowQuantities[i]` speak of the same row. The other functions stand
 * alone and change nothing.
 */
import type { PrintLog } from '../document/records'
import type { PrintJobReport } from '../printJobs/jobReport'
import { readJobTemplateReport } from '../printJobs/jobTemplates'
import { readJobSerial } from '../serial/jobSerial'

/** The record of a job. Its fields stand in the order in which the project file keeps them. */
export function printLogOf(report: PrintJobReport): PrintLog {
  const { rows, rowSnapshots, newPieces, doubtfulPieces } = report
  const serial = readJobSerial(report.serial)
  // Optional parts are spread in, so that an absent one leaves no key at all rather than one that
  // holds undefined.
  return {
    id: report.jobId,
    startedAt: report.startedAt,
    finishedAt: report.finishedAt,
    status: report.status,
    templateId: report.templateId,
    templateName: report.templateName,
    ...readJobTemplateReport(report),
    printerName: report.printerName,
    labelSize: report.labelSize,
    rangeMode: report.rangeMode,
    rowIds: rows.map(({ rowId }) => rowId),
    ...(rowSnapshots && { rowSnapshots }),
    rowQuantities: rows.map(({ plannedPieces }) => plannedPieces),
    plannedPieces: report.plannedPieces,
    submittedPieces: report.submittedPieces,
    ...(doubtfulPieces && { doubtfulPieces }),
    qtyColumnKey: report.qtyColumnKey,
    barcodeColumnKey: report.barcodeColumnKey,
    reprintOf: report.reprintOf,
    ...(serial && { serial }),
    ...(newPieces && { newPieces }),
  }
}

/**
 * Spaces alone count as no name.
 */
export function assertPrinterName(printerName: string): void {
  if (printerName.trim() === '') {
    throw new Error('A printer name is required for a production record')
  }
}

export function hasSubmittedPieceMismatch(log: PrintLog): boolean {
  // True for too many as well as for too few.
  return log.plannedPieces !== log.submittedPieces
}

/** Where a job had several templates only the first counts. */
export function isMissingTemplate(log: PrintLog, templateIds: ReadonlySet<string>): boolean {
  // A job that has lost only its second template is not missing here, while `resolve` calls it
  // deleted.
  return !templateIds.has(log.templateId)
}
