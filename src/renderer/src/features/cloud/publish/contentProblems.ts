/*
 * Gives the one reason why content cannot go out as a task, as text to show, or an empty string.
 * An open project is judged by its template, table and range, stored versions by their two counts
 * alone. The first check that hits decides, so their order sets which reason is shown.
 */
import { scene } from '@/config/scene'
import type { Template } from '@/core/document/records'
import { isInPrintRange } from '@/core/quantity/printRange'
import type { SheetState } from '@/stores/sheet/sheetContract'
import { qtyColumnNotNumeric } from '@/utils/errorMessages'
import { unprintableContent } from '../content/unprintableContent'
import type { VersionChoice } from '../content/versionChoice'

const { publish: texts, publishSource } = scene.cloud

/** Why a task of this content would print nothing; empty when it prints. */
export function projectProblem(
  template: Template,
  sheet: Pick<SheetState, 'rows' | 'printConfig' | 'lostQtyColumnKey'>,
): string {
  const { rows, printConfig, lostQtyColumnKey } = sheet
  if (template.elements.length === 0) return texts.templateEmpty
  if (lostQtyColumnKey !== null) return qtyColumnNotNumeric(lostQtyColumnKey)
  // Rows may exist and still all lie outside the range. The index is the place in the full table.
  const hasRows = rows.some((row, index) => isInPrintRange(printConfig, index, row))
  return hasRows ? unprintableContent([template]) : texts.rangeEmpty
}

/**
 * With both counts at zero the template is named.
 */
export function versionsProblem(choice: Pick<VersionChoice, 'elementCount' | 'rowCount'>): string {
  if (choice.elementCount === 0) return publishSource.templateVersionEmpty
  return choice.rowCount === 0 ? publishSource.versionEmpty : ''
}
