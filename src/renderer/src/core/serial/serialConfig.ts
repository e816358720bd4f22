/*
 * Turns what a print configuration stores into the input for numbering the next job. Both stored
 * entries are read as unknown data, and a bad field is replaced or left out. A replay is looked up
 * first; without one, an enabled continuation supplies the offsets, and otherwise the input is
 * empty.
 */
import { isRecord } from '../document/jsonRecord'
import type { PrintConfig } from '../document/records'
import { isDateText, type SerialInput } from './jobSerial'
import { indexOr, readRowOrigins, type RowOrigin } from './rowOrigin'

export const SERIAL_CONTINUATION_KEY = 'serialContinuation'
export const SERIAL_REPLAY_KEY = 'serialReplay'

/** While enabled, each job starts where the one before stopped. */
interface SerialContinuation {
  enabled: boolean
  nextPieceIndex: number
  nextRowIndex: number
}

/** A reprint repeats the numbers and the date of the logged job. */
export interface SerialReplay {
  today?: string
  batchText?: string
  rows: RowOrigin[]
}

/** A replay wins over a continuation. */
export function serialInputForConfig(config: PrintConfig): SerialInput {
  const replay = readSerialReplay(config)
  // A replay without rows counts too, so the continuation is not used then.
  if (replay) return { ...replay }
  const { enabled, nextPieceIndex, nextRowIndex } = readSerialContinuation(config)
  return enabled ? { pieceOffset: nextPieceIndex, rowOffset: nextRowIndex } : {}
}

export function readSerialContinuation(config: PrintConfig): SerialContinuation {
  const stored = config[SERIAL_CONTINUATION_KEY]
  const { enabled, nextPieceIndex, nextRowIndex } = isRecord(stored) ? stored : {}
  return {
    enabled: enabled === true,
    nextPieceIndex: indexOr(nextPieceIndex, 0),
    nextRowIndex: indexOr(nextRowIndex, 0),
  }
}

export function readSerialReplay(config: PrintConfig): SerialReplay | null {
  const stored = config[SERIAL_REPLAY_KEY]
  if (!isRecord(stored)) return null
  const { today, batchText, rows } = stored
  // One broken origin empties the whole list, since the reader gives null for it.
  return {
    ...(isDateText(today) && { today }),
    ...(typeof batchText === 'string' && { batchText }),
    rows: readRowOrigins(rows) ?? [],
  }
}
