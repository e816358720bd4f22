import type { PrintLog } from '../document/records'
import { labelDayOf, logRowOrigins } from '../serial/logSerial'
import { placesAfter, type LabelPlace, type RowOrigin } from '../serial/rowOrigin'
import type { Garments } from './rowAccount'

/** Answers what numbers labels on garments carry, and the day where that is not the job's. */
export function createGarmentPlaces(jobDay: string | null) {
  const origins = new Map<PrintLog, readonly RowOrigin[]>()

  function originsOf(log: PrintLog): readonly RowOrigin[] {
    const known = origins.get(log) ?? logRowOrigins(log) ?? []
    origins.set(log, known)
    return known
  }

  return (garments: readonly Garments[]): LabelPlace[] =>
    garments.flatMap(({ log, rowIndex, indexInRow, pieces }) => {
      const origin = originsOf(log)[rowIndex]
      const today = labelDayOf(log)
      const day = today !== null && today !== jobDay ? { today } : {}
      return origin
        ? placesAfter(origin, indexInRow, pieces).map((place) => ({ ...day, ...place }))
        : []
    })
}
