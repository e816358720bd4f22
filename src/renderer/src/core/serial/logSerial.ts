import type { PrintLog } from '../document/records'
import { rowOriginsFor } from './jobNumbering'
import { localDateString, readJobSerial, type JobSerial } from './jobSerial'
import { originsById, type RowOrigin } from './rowOrigin'
import type { SerialReplay } from './serialConfig'

const PRINT_LOG_SERIAL_KEY = 'serial'

export function readLogSerial(log: PrintLog): JobSerial | null {
  return readJobSerial(log[PRINT_LOG_SERIAL_KEY])
}

/** The origins of a logged job's rows, or null when the log does not tell them all. */
export function logRowOrigins(log: PrintLog): RowOrigin[] | null {
  const serial = readLogSerial(log)
  if (log.rowQuantities?.length === log.rowIds.length) {
    return rowOriginsFor(
      serial ?? { pieceOffset: 0, rowOffset: 0 },
      log.rowIds.map((id) => ({ id })),
      log.rowIds.map((_id, index) => quantityAt(log, index)),
    )
  }
  if (!serial?.rows?.length) return null
  const origins = originsOf(log.rowIds, serial.rows)
  return origins.length === log.rowIds.length ? origins : null
}

/** What a reprint of some rows starts from, in the order in which the rows are asked for. */
export function reprintSerialInput(log: PrintLog, rowIds: readonly string[]): SerialReplay {
  const serial = readLogSerial(log)
  const today = labelDayOf(log)
  return {
    ...(today !== null && { today }),
    ...(serial?.batchText !== undefined && { batchText: serial.batchText }),
    rows: originsOf(rowIds, logRowOrigins(log) ?? []),
  }
}

/** The planned pieces of one row, counting one template. */
export function quantityAt(log: PrintLog, index: number): number {
  const quantity = log.rowQuantities?.[index] ?? 0
  return Number.isFinite(quantity) ? Math.max(0, Math.floor(quantity)) : 0
}

/** The planned pieces of each row by its id, counting one template. */
export function quantitiesOf(log: PrintLog): ReadonlyMap<string, number> {
  return new Map(log.rowIds.map((rowId, index) => [rowId, quantityAt(log, index)]))
}

function originsOf(rowIds: readonly string[], origins: readonly RowOrigin[]): RowOrigin[] {
  const byId = originsById(origins)
  return rowIds.map((id) => byId.get(id)).filter((origin) => origin !== undefined)
}

/** Null when nobody knows. */
function labelDayOf(log: PrintLog): string | null {
  const serial = readLogSerial(log)
  if (serial) return serial.today
  const startedAt = new Date(log.startedAt)
  return Number.isNaN(startedAt.getTime()) ? null : localDateString(startedAt)
}
