/*
 * Turns a print record into a small workbook with one line for each row id, in the record's order.
 * The lines are built first, then laid out by a fixed list of columns and handed to a sheet file
 * task, whose promise gives the finished file.
 */
import { scene } from '@/config/scene'
import type { PrintLog } from '../document/records'
import { startSheetFileTask } from '../sheetFiles/worker/startSheetFileTask'

/** A print log, or what the preview window keeps of the job it has just printed. */
export type BatchRecord = Pick<PrintLog, 'rowIds' | 'rowQuantities' | 'rowSnapshots' | 'finishedAt'>

interface BatchSheetRow {
  readonly styleCode: string
  readonly sku: string
  readonly quantity: string
  readonly printedAt: string
}

interface BatchSheetInput {
  readonly log: BatchRecord
  /** The rows of a record without snapshots. */
  readonly rows?: BatchRecord['rowSnapshots']
  readonly sheetName?: string
}

const texts = scene.export.batchSheet
/**
 * Headers and cells both follow this order. A field names the header text as well as the property
 * of a row, so a new one is needed in both places.
 */
const COLUMNS = [
  { field: 'styleCode', width: 120 },
  { field: 'sku', width: 160 },
  { field: 'quantity', width: 80 },
  { field: 'printedAt', width: 180 },
] as const

/** The sheet that is handed over with the labels. */
export function buildBatchSheetWorkbookBase64(input: BatchSheetInput): Promise<string> {
  return startSheetFileTask('write', {
    sheetName: input.sheetName ?? texts.sheetName,
    columns: COLUMNS.map(({ field, width }) => ({ name: texts[field], width })),
    rows: buildBatchSheetRows(input).map((row) => ({
      cells: COLUMNS.map(({ field }) => row[field]),
    })),
  }).promise
}

export function buildBatchSheetRows({ log, rows = [] }: BatchSheetInput): BatchSheetRow[] {
  // Snapshots in the record win over the rows passed in, even when their list is empty. If a row
  // id occurs twice, the later entry is used.
  const snapshots = new Map((log.rowSnapshots ?? rows).map((row) => [row.rowId, row]))
  return log.rowIds.map((rowId, index) => {
    // Quantities go by position and snapshots by id, so the quantities must keep the order of the
    // row ids. A missing one becomes empty text.
    const quantity = log.rowQuantities?.[index]
    return {
      styleCode: snapshots.get(rowId)?.styleCode ?? '',
      sku: snapshots.get(rowId)?.sku ?? '',
      quantity: Number.isFinite(quantity) ? String(quantity) : '',
      printedAt: log.finishedAt,
    }
  })
}
