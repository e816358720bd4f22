import { hasLabelsLeft, isBegun, sentOrder } from '../cloudRules/orderProgress'
import { indexToColumnKey } from '../document/columnKeys'
import { isRecord } from '../document/jsonRecord'
import { letterColumns } from '../document/letterColumns'
import type { PrintLog, Project, SheetColumn, SheetRow } from '../document/records'
import { withChangedLabels } from '../printLogs/changedLabels'
import { carriedNumbers, carriedRange } from './carriedPrintConfig'
import { carriedRows, withCell, type CarriedRow, type RowOptions } from './carriedRows'
import { officeChanges, qtyIndexOf, type OfficeChanges } from './officeChanges'

export interface RevisionChange {
  /** As the office sent it. Null when that is not known any more. */
  readonly sent: Project | null
  /** As the office sends it now. */
  readonly next: Project
  /** What stands in the factory's copy. */
  readonly copy: Project
}

interface CarryOptions extends RowOptions {
  readonly at: string
}

/** What became of the factory's work, for the user. It stands in the copy that took the work over. */
export interface CarriedWork {
  readonly keptRows: number
  /** Changed rows and new ones. */
  readonly renewedRows: number
  /** The copy's `updatedAt` as it was made: whoever saves the copy changes that. */
  readonly at: string
}

/**
 * The working copy of an office's next revision. While something of the factory's order is left to
 * print, only what the office has changed comes as the office sends it.
 */
export function carryWork(change: RevisionChange, options: CarryOptions): Project {
  const { at } = options
  const copy = letterColumns(change.copy)
  const next = letterColumns(change.next)
  const sent = change.sent ? letterColumns(change.sent) : assumedSent(copy, next)
  const changes = officeChanges(sent, next)
  const order = sentOrder(sent.sheet, sent.printConfig)
  const isHalfDone = hasLabelsLeft(order, copy.sheet)
  const rows = isHalfDone
    ? carriedRows(next, copy, changes, options)
    : next.sheet.rows.map((row) => ({ row, isKept: false }))
  const isWork = isBegun(order, { ...copy.sheet, printConfig: copy.printConfig })
  const counts = isWork ? countsOf(rows, next, copy) : { keptRows: 0, renewedRows: 0 }
  return {
    ...next,
    meta: { ...next.meta, updatedAt: at },
    sheet: { ...next.sheet, rows: rows.map(({ row }) => row) },
    printConfig: {
      ...next.printConfig,
      ...(isHalfDone && carriedRange(sent, next, copy)),
      ...carriedNumbers(sent, next, copy),
    },
    printLogs: copy.printLogs.map((log) =>
      withChangedLabels(underNewColumns(log, copy.sheet.columns, changes), changes.changedLabels),
    ),
    cloud: { ...(isRecord(next.cloud) && next.cloud), carried: { ...counts, at } },
  }
}

export function readCarriedWork(cloud: unknown): CarriedWork | null {
  const carried = isRecord(cloud) ? cloud.carried : null
  if (!isRecord(carried)) return null
  const { keptRows, renewedRows, at } = carried
  if (typeof keptRows !== 'number' || typeof renewedRows !== 'number') return null
  return typeof at === 'string' ? { keptRows, renewedRows, at } : null
}

/** All that the copy says otherwise, but for its quantities, then counts as the office's change. */
function assumedSent(copy: Project, next: Project): Project {
  const [ownIndex, nextIndex] = [qtyIndexOf(copy), qtyIndexOf(next)]
  const quantities = new Map(next.sheet.rows.map(({ id, cells }) => [id, cells[nextIndex] ?? '']))
  const rows = copy.sheet.rows.map((row) => withCell(row, ownIndex, quantities.get(row.id) ?? ''))
  return { ...copy, sheet: { ...copy.sheet, rows } }
}

/** A row that has no quantity and had none is not worth a word. */
function countsOf(rows: readonly CarriedRow[], next: Project, copy: Project) {
  const [ownIndex, nextIndex] = [qtyIndexOf(copy), qtyIndexOf(next)]
  const wasInWork = new Set(
    copy.sheet.rows.filter((row) => hasQty(row, ownIndex)).map(({ id }) => id),
  )
  const told = rows.filter(({ row }) => hasQty(row, nextIndex) || wasInWork.has(row.id))
  const keptRows = told.filter(({ isKept }) => isKept).length
  return { keptRows, renewedRows: told.length - keptRows }
}

function hasQty({ cells }: SheetRow, qtyIndex: number): boolean {
  return cells[qtyIndex]?.trim() !== ''
}

/** Records find their rows by their barcodes. */
function underNewColumns(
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
  return { ...log, qtyColumnKey, barcodeColumnKey }
}
