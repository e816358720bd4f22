import { scene } from '@/config/scene'
import { countOfCells } from '../quantity/rowCount'
import { buildBarcodePrecheckRows } from './barcodePrecheck'
import type { LabelSource } from './labelSource'
import { planLabels } from './planLabels'
import { tooLargeReason } from './planJob'
import { barcodeIssuesOf } from './precheck'
import { checkSourceSize } from './printSource'

/** What is wrong with a template or a column shows in the first of them. */
const CHECKED_ROWS = 100
const SINGLE_LABELS = { batchSize: CHECKED_ROWS, pageLayout: () => ({ cols: 1, rows: 1 }) }

/**
 * Why no print point could start these labels, as its start would say it; null when one could. Blank
 * required fields are no reason: they may be left for the print point to fill in. Needs the barcode
 * encoder.
 */
export function sentLabelsProblem(source: LabelSource, now: Date): string | null {
  const labels = firstLabels(source)
  const tooManyPieces = checkSourceSize(labels)
  if (tooManyPieces) return tooManyPieces.message
  const plan = planLabels(labels, now, SINGLE_LABELS)
  const reason = tooLargeReason(plan.layout)
  if (reason !== null) return reason
  const [issue] = barcodeIssuesOf(buildBarcodePrecheckRows(plan))
  return issue ? scene.barcode.validation.issueAtRow(issue.rowNumber, issue.reason) : null
}

/** Where no row has a quantity yet, the print points fill them in: then one of each. */
function firstLabels(source: LabelSource): LabelSource {
  const { rows, rowNumbers, qtyColumnIndex } = source
  const indexes = [...rows.keys()]
  const counted = indexes.filter(
    (index) => countOfCells(rows[index]?.cells ?? [], qtyColumnIndex, 1).count > 0,
  )
  const isBlank = counted.length === 0
  const first = (isBlank ? indexes : counted).slice(0, CHECKED_ROWS)
  return {
    ...source,
    rows: first.flatMap((index) => rows[index] ?? []),
    rowNumbers: first.flatMap((index) => rowNumbers[index] ?? []),
    ...(isBlank && { qtyColumnIndex: null, multiplier: 1 }),
  }
}
