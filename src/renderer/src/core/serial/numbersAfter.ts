import type { LabelElement, PrintLog, Template } from '../document/records'
import { doubtfulPiecesOf } from '../printLogs/doubtfulPieces'
import { loggedLabels, loggedTemplateIds } from '../printLogs/loggedLabels'
import { hasSerial } from './hasSerial'
import { nextSerialStart } from './jobNumbering'
import { quantityAt, readLogSerial } from './logSerial'
import type { PiecePosition } from './rowOrigin'

interface Numbering {
  readonly clearsQuantities: boolean
  /** The project's templates. Labels without a running number use none up. */
  readonly templates: readonly Pick<Template, 'id' | 'elements'>[]
}

/**
 * Where the next job's numbers start; null after one that took none. Labels that were not sent wait
 * in the record, with their numbers. Where the sheet asks for them again, the next job takes those.
 */
export function numbersAfter(
  log: PrintLog,
  { clearsQuantities, templates }: Numbering,
): PiecePosition | null {
  const { submittedPieces, plannedPieces, qtyColumnKey } = log
  const serial = readLogSerial(log)
  const templateIds = loggedTemplateIds(log)
  // A template that is gone by now may have been.
  const isNumbered = templateIds.some(
    (id) => templates.find((one) => one.id === id)?.elements.some(showsNumber) ?? true,
  )
  if (!serial || serial.rows || !isNumbered) return null
  const plannedPerRow = log.rowIds.map((_, index) => quantityAt(log, index))
  // One cell cannot say which of several templates is done.
  const isCleared = clearsQuantities && qtyColumnKey !== '' && templateIds.length === 1
  const isRestInSheet = submittedPieces === 0 || isCleared
  const used = isRestInSheet ? submittedPieces + doubtfulPiecesOf(log) : plannedPieces
  // Templates share their numbers, and the first one is never behind the others.
  const numbers = loggedLabels({ ...log, submittedPieces: used }, templateIds)
    .filter(({ templateIndex }) => templateIndex === 0)
    .reduce((sum, { sent }) => sum + sent, 0)
  return nextSerialStart(serial, plannedPerRow, numbers)
}

/** Elements of a kind that only newer versions know may have no source. */
function showsNumber({ visible, source }: Partial<LabelElement>): boolean {
  return Boolean(visible && source && hasSerial(source))
}
