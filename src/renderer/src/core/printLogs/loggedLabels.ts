import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'
import { inPrintOrder } from './multiTemplatePlan'
import { handOut } from './submittedPieces'

/** One row with one template, in the order in which the labels left. */
export interface LoggedLabels {
  readonly rowIndex: number
  readonly templateIndex: number
  readonly planned: number
  readonly sent: number
}

export function loggedTemplateIds({ templates = [], templateId }: PrintLog): string[] {
  return templates.length > 0 ? templates.map(({ id }) => id) : [templateId]
}

/** Of a record: a reprint has another template in the place of one of these. */
export function lostTemplateIds(log: PrintLog, presentIds: readonly string[]): string[] {
  const lost = loggedTemplateIds(log).filter((id) => !presentIds.includes(id))
  return lost.length > 0 ? lost : [log.templateId]
}

export function loggedLabels(log: PrintLog, templateIds: readonly string[]): LoggedLabels[] {
  const { rowIds, submissionOrder, submittedPieces, multiTemplateMode = 'row' } = log
  const take = handOut(submittedPieces)
  const labelsOf = (rowIndex: number, templateIndex: number, planned: number): LoggedLabels => {
    return { rowIndex, templateIndex, planned, sent: take(planned) }
  }
  const rows = [...rowIds.keys()]
  const templates = [...templateIds.keys()]
  if (!submissionOrder) {
    return inPrintOrder(rows, templates, multiTemplateMode, (row, template) =>
      labelsOf(row, template, quantityAt(log, row)),
    )
  }
  const places = new Map(rowIds.map((rowId, index) => [rowId, index]))
  const ordered = submissionOrder.map(({ rowId, templateId, pieceCount }) =>
    labelsOf(places.get(rowId) ?? -1, templateIds.indexOf(templateId), pieceCount),
  )
  // It does not list them.
  const empty = rows.filter((row) => quantityAt(log, row) === 0)
  return [...ordered, ...inPrintOrder(empty, templates, 'row', (row, t) => labelsOf(row, t, 0))]
}

/** What came out of each row with each template. */
export function sentLabels(log: PrintLog): (rowId: string, templateId: string) => number {
  const templateIds = loggedTemplateIds(log)
  const sent = new Map<string, number>()
  for (const { rowIndex, templateIndex, sent: pieces } of loggedLabels(log, templateIds)) {
    sent.set([log.rowIds[rowIndex], templateIds[templateIndex]].join('\0'), pieces)
  }
  return (rowId, templateId) => sent.get([rowId, templateId].join('\0')) ?? 0
}

/** Of the labels that a job was to send of a row, those that repeat none. */
export function newPiecesOf(
  { newPieces }: PrintLog,
  { rowIndex, templateIndex }: Pick<LoggedLabels, 'rowIndex' | 'templateIndex'>,
): number | null {
  const ofTemplate: unknown = Array.isArray(newPieces) ? newPieces[templateIndex] : null
  const pieces: unknown = Array.isArray(ofTemplate) ? ofTemplate[rowIndex] : null
  return isIndex(pieces) ? pieces : null
}

export function rowsOrderedAnew({
  rowsOrderedAnew: places,
}: PrintLog): (rowIndex: number) => boolean {
  const known = new Set<unknown>(Array.isArray(places) ? places : [])
  return (rowIndex) => known.has(rowIndex)
}
