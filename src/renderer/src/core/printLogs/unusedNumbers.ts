import type { PrintConfig, PrintLog } from '../document/records'
import { readLogSerial } from '../serial/logSerial'
import { placeBehind, usedBy, type UsedPlaces } from '../serial/printedNumbers'
import { furthestPosition, originOfPlaces, placesAfter, type RowOrigin } from '../serial/rowOrigin'
import { readSerialContinuation } from '../serial/serialConfig'
import { firstJobOf } from './firstJob'
import { loggedTemplateIds, sentLabels } from './loggedLabels'
import { templateCountOf } from './submittedPieces'

interface RepeatedRow {
  readonly origin: RowOrigin
  readonly quantity: number
  /** Its first labels: they are on garments, with these numbers. */
  readonly kept: number
}

/**
 * What a stopped job has left waits with the numbers that were planned for it. Where another job has
 * used those since, it goes on behind all others: no number is on two garments.
 */
export function withUnusedNumbers(
  rows: readonly RepeatedRow[],
  job: PrintLog,
  logs: readonly PrintLog[],
  printConfig: PrintConfig,
): RowOrigin[] {
  const { enabled, nextPieceIndex, nextRowIndex } = readSerialContinuation(printConfig)
  const used = enabled ? placesUsedSince(job, logs) : []
  if (used.length === 0) return rows.map(({ origin }) => origin)
  const isUsed = (wanted: keyof UsedPlaces, place: number) =>
    used.some(({ [wanted]: [first, last] }) => first <= place && place <= last)

  const planned = rows.map(({ origin, quantity, kept }) => {
    const places = placesAfter(origin, 0, quantity)
    const left = places.slice(kept)
    return {
      origin,
      places,
      kept: places.slice(0, kept),
      left,
      losesPieces: left.some(({ pieceIndex }) => isUsed('piece', pieceIndex)),
      losesRow: left.some(({ rowIndex }) => isUsed('row', rowIndex)),
    }
  })
  const staying = planned.flatMap((row) => (row.losesPieces ? row.kept : row.places))
  const next = furthestPosition(placeBehind(usedBy(staying)), {
    pieceIndex: nextPieceIndex,
    rowIndex: nextRowIndex,
  })
  return planned.map(({ origin, kept, left, losesPieces, losesRow }) => {
    if (!losesPieces && !losesRow) return origin
    const row = losesRow ? { rowIndex: next.rowIndex++ } : {}
    const renumbered = left.map((place) => {
      return { ...place, ...row, ...(losesPieces && { pieceIndex: next.pieceIndex++ }) }
    })
    return originOfPlaces(origin.rowId, [...kept, ...renumbered])
  })
}

function placesUsedSince(job: PrintLog, logs: readonly PrintLog[]): UsedPlaces[] {
  const firstIdOf = (log: PrintLog) => firstJobOf(log, logs)?.id ?? log.id
  const firstId = firstIdOf(job)
  const later = logs.slice(logs.findIndex(({ id }) => id === firstId) + 1)
  return later.flatMap((log) => (firstIdOf(log) === firstId ? sentPlaces : plannedPlaces)(log))
}

/** An earlier part of the rest may have gone on behind others, with numbers that were planned here. */
function sentPlaces(log: PrintLog): UsedPlaces[] {
  const sentOf = sentLabels(log)
  return (readLogSerial(log)?.rows ?? []).flatMap((origin) => {
    const sent = loggedTemplateIds(log).map((id) => sentOf(origin.rowId, id))
    return usedBy(placesAfter(origin, 0, Math.max(...sent)))
  })
}

/** Also of labels that did not leave: they wait with their numbers in turn. */
function plannedPlaces(log: PrintLog): UsedPlaces[] {
  const { pieceOffset, rowOffset, rows } = readLogSerial(log) ?? {}
  if (pieceOffset === undefined || rowOffset === undefined || log.plannedPieces === 0) return []
  if (rows) return rows.flatMap((origin) => usedBy(placesAfter(origin, 0, origin.pieceSpan)))
  const pieces = log.plannedPieces / templateCountOf(log)
  return [
    {
      piece: [pieceOffset, pieceOffset + pieces - 1],
      row: [rowOffset, rowOffset + log.rowIds.length - 1],
    },
  ]
}
