import { isInWork, sentOrder } from '../cloudRules/orderProgress'
import { indexToColumnKey } from '../document/columnKeys'
import { isRecord } from '../document/jsonRecord'
import { letterColumns } from '../document/letterColumns'
import type { PrintLog, Project, SheetColumn } from '../document/records'
import { withChangedLabels } from '../printLogs/changedLabels'
import { mergedNumbers, mergedRange } from './mergedPrintConfig'
import { mergedRows, withCell, type RowOptions } from './mergedRows'
import { columnsBefore, officeChanges, qtyIndexOf, type OfficeChanges } from './officeChanges'
import { idsInNext, underNextIds } from './underNextIds'

export interface RevisionChange {
  /** As the office sent it. Null when that is not known any more. */
  readonly sent: Project | null
  /** As the office sends it now. */
  readonly next: Project
  /** What stands in the factory's copy. */
  readonly copy: Project
}

interface MergeOptions extends RowOptions {
  readonly at: string
}

/** What a new revision has changed, for the user: `carried` in the copy that took the work over. */
interface RevisionMerge {
  readonly keptRows: number
  /** Those that the office has changed, and new ones. */
  readonly renewedRows: number
  readonly isTemplateChanged: boolean
  /**
   * The last job before the factory took the office's quantities for all rows, to print all of them
   * once more: what was out by then counts no longer.
   */
  readonly anewAfter?: string
  /** Labels that were out when its user went on from a colleague's copy. */
  readonly handedOver?: number
  /** The copy's `updatedAt` as it was made: whoever saves the copy changes that. */
  readonly at: string
}

/**
 * The working copy of an office's next revision. It takes the factory's over row by row, be that
 * begun or printed to its end: only what the office has changed comes as the office sends it.
 */
export function mergeRevision(change: RevisionChange, options: MergeOptions): Project {
  const { at } = options
  const next = letterColumns(change.next)
  const copyBefore = letterColumns(change.copy)
  const sentBefore = change.sent ? letterColumns(change.sent) : copyBefore
  const positionsBefore = columnsBefore(sentBefore.sheet.columns, next.sheet.columns)
  const idNow = idsInNext(sentBefore, next, positionsBefore)
  const copy = underNextIds(copyBefore, idNow)
  const sent = change.sent ? underNextIds(sentBefore, idNow) : assumedSent(copy, next)
  const changes = officeChanges(sent, next, positionsBefore)
  const rows = mergedRows(next, copy, changes, options)
  const anewAfter = readRevisionMerge(copy.cloud)?.anewAfter
  return {
    ...next,
    meta: { ...next.meta, updatedAt: at },
    sheet: { ...next.sheet, rows },
    printConfig: {
      ...next.printConfig,
      ...mergedRange(sent, next, copy),
      ...mergedNumbers(sent, next, copy),
    },
    printLogs: copy.printLogs.map((log) =>
      withChangedLabels(ofRevisionBefore(log, copy.sheet.columns, changes), changes.changedLabels),
    ),
    cloud: {
      ...(isRecord(next.cloud) && next.cloud),
      carried: {
        ...countsOf(sent, next, copy, changes),
        ...(anewAfter !== undefined && { anewAfter }),
        at,
      },
    },
  }
}

export function readRevisionMerge(cloud: unknown): RevisionMerge | null {
  const carried = isRecord(cloud) ? cloud.carried : null
  if (!isRecord(carried)) return null
  const { keptRows, renewedRows, isTemplateChanged, anewAfter, handedOver, at } = carried
  if (typeof keptRows !== 'number' || typeof renewedRows !== 'number') return null
  if (typeof at !== 'string') return null
  return {
    keptRows,
    renewedRows,
    isTemplateChanged: isTemplateChanged === true,
    ...(typeof anewAfter === 'string' && { anewAfter }),
    ...(typeof handedOver === 'number' && { handedOver }),
    at,
  }
}

/** The records of the labels that hang on the garments of an order. */
export function recordsInForce(cloud: unknown, logs: readonly PrintLog[]): readonly PrintLog[] {
  const anewAfter = readRevisionMerge(cloud)?.anewAfter
  // One that is not kept any more was older than all that are.
  return logs.slice(logs.findIndex(({ id }) => id === anewAfter) + 1)
}

/** All that the copy says otherwise, but for its quantities, then counts as the office's change. */
function assumedSent(copy: Project, next: Project): Project {
  const [ownIndex, nextIndex] = [qtyIndexOf(copy), qtyIndexOf(next)]
  const quantities = new Map(next.sheet.rows.map(({ id, cells }) => [id, cells[nextIndex] ?? '']))
  const rows = copy.sheet.rows.map((row) => withCell(row, ownIndex, quantities.get(row.id) ?? ''))
  return { ...copy, sheet: { ...copy.sheet, rows } }
}

/** Where nothing was begun there is nothing to tell. */
function countsOf(sent: Project, next: Project, copy: Project, changes: OfficeChanges) {
  const { isTemplateChanged, isRowChanged } = changes
  const order = sentOrder(sent.sheet, sent.printConfig)
  if (!isInWork(order, { ...copy, ...copy.sheet })) {
    return { keptRows: 0, renewedRows: 0, isTemplateChanged: false }
  }
  const rows = next.sheet.rows.filter(({ cells }) => cells.some((text) => text.trim() !== ''))
  const renewedRows = rows.filter(isRowChanged).length
  return { keptRows: rows.length - renewedRows, renewedRows, isTemplateChanged }
}

/** Records find their rows by their barcodes. */
function ofRevisionBefore(
  log: PrintLog,
  columns: readonly SheetColumn[],
  { positionsBefore }: OfficeChanges,
): PrintLog {
  const keyNow = (keyBefore: string) => {
    const position = columns.findIndex(({ key }) => key === keyBefore)
    const index = position === -1 ? -1 : positionsBefore.indexOf(position)
    return index === -1 ? '' : indexToColumnKey(index)
  }
  const qtyColumnKey = keyNow(log.qtyColumnKey)
  const barcodeColumnKey = keyNow(log.barcodeColumnKey)
  const isRead = log.outBefore !== undefined
  return { ...log, qtyColumnKey, barcodeColumnKey, ...(isRead && { isOfRevisionBefore: true }) }
}
