/*
 * Raises a concern about planned codes that have lost a leading zero or were rounded. The findings
 * are taken in order, and the first that still has a new code decides the answer. If the number
 * stands as it is in an editable column, the concern also offers to write the zeros back into the
 * sheet.
 */
import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { findColumnBinding } from '@/core/document/columnBinding'
import { findLostZeros, isRounded, type LostZeros } from '@/core/printJobs/lostZeros'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import { calculateGs1CheckDigit } from '@/core/rendering/gs1CheckDigit'
import { useSheetStore } from '../sheet/sheetStore'
import type { IsNew } from './acceptedFacts'
import type { StartConcern } from './startConcerns'

/** Printed as it stands, such a number is that of another product or of none, and scans. */
export function lostZeros(_: PlannedStart, plan: LabelPlan, isNew: IsNew): StartConcern | null {
  const texts = scene.startConcerns
  for (const found of findLostZeros(plan)) {
    const codes = found.codes.filter(({ value }) => isNew('lost-zero', value))
    const [first] = codes
    if (!first) continue
    const [{ elementName }, { value, rowNumber }] = [found, first]
    // A zero in front cannot bring back digits that rounding has changed, so this concern has no
    // action.
    if (isRounded(value)) {
      const text = texts.roundedCodes(elementName, codes.length, rowNumber, value)
      return { id: 'lost-zeros', text }
    }
    // The check digit is appended as text: 36000291452 gets a 2 and would print as 360002914522,
    // while the text sets 036000291452 against it.
    const completed = value + calculateGs1CheckDigit(value)
    // Worked out once to decide on the button and again when it is pressed, so rows that have
    // moved meanwhile are found at their new index.
    const patches = () => patchesFor({ ...found, codes })
    return {
      id: 'lost-zeros',
      text: texts.lostZeros(elementName, codes.length, rowNumber, completed, `0${value}`),
      actions:
        patches().length > 0
          ? [{ text: texts.putZerosBack, run: () => useSheetStore().setCells(patches()) }]
          : [],
    }
  }
  return null
}

/** Only where the number is what its cell holds, and the user may edit that. */
function patchesFor({ source, codes }: LostZeros) {
  const sheet = useSheetStore()
  if (source.mode !== 'column') return []
  const colIndex = findColumnBinding(sheet.columns, source).index
  if (colIndex < 0 || !sheet.canEditColumn(colIndex)) return []
  const lost = new Map(codes.map(({ rowId, value }) => [rowId, value]))
  return sheet.rows.flatMap(({ id, cells }, rowIndex) => {
    const value = lost.get(id)
    // A cell that has been edited since the plan was made no longer equals the code and is left
    // alone.
    return value !== undefined && cells[colIndex]?.trim() === value
      ? { rowIndex, colIndex, value: `0${value}` }
      : []
  })
}
