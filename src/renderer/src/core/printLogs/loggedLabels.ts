/*
 * Works out how many labels of each row and template a stored record planned and how many left.
 * `loggedLabels` goes through the pairs in sending order and lets them draw in turn on the one
 * count `submittedPieces`, so another order would credit other rows.
 */
import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'
import { inPrintOrder } from './multiTemplatePlan'
import { handOut } from './submittedPieces'

/** One row with one template, in the order in which the labels left. */
interface LoggedLabels {
  readonly rowIndex: number
  readonly templateIndex: number
  readonly planned: number
  readonly sent: number
}

export function loggedTemplateIds({
  templates = [],
  templateId,
}: Pick<PrintLog, 'templates' | 'templateId'>): string[] {
  // An empty list counts like an absent one.
  return templates.length > 0 ? templates.map(({ id }) => id) : [templateId]
}

export function loggedLabels(log: PrintLog, templateIds: readonly string[]): LoggedLabels[] {
  const { rowIds, submissionOrder, submittedPieces, multiTemplateMode = 'row' } = log
  const take = handOut(submittedPieces)
  const labelsOf = (rowIndex: number, templateIndex: number, planned: number): LoggedLabels => {
    return { rowIndex, templateIndex, planned, sent: take(planned) }
  }
  const rows = [...rowIds.keys()]
  const templates = [...templateIds.keys()]
  // Without a stored order it is rebuilt from the mode, with the row's quantity planned for every
  // template.
  if (!submissionOrder) {
    return inPrintOrder(rows, templates, multiTemplateMode, (row, template) =>
      labelsOf(row, template, quantityAt(log, row)),
    )
  }
  const places = new Map(rowIds.map((rowId, index) => [rowId, index]))
  // An id that is not found becomes index -1, but its pieces are still drawn, so that later
  // entries keep their share.
  return submissionOrder.map(({ rowId, templateId, pieceCount }) =>
    labelsOf(places.get(rowId) ?? -1, templateIds.indexOf(templateId), pieceCount),
  )
}

/** The labels that a job was to send of a row and that repeat none. */
export function newPiecesOf(
  { newPieces }: PrintLog,
  { rowIndex, templateIndex }: Pick<LoggedLabels, 'rowIndex' | 'templateIndex'>,
): number | null {
  // Template first, then row. Null, unlike 0, lets `enterJob` take all planned labels for new.
  const ofTemplate: unknown = Array.isArray(newPieces) ? newPieces[templateIndex] : null
  const pieces: unknown = Array.isArray(ofTemplate) ? ofTemplate[rowIndex] : null
  return isIndex(pieces) ? pieces : null
}
