import type { Template } from '../document/records'
import type { LabelBalance } from './labelBalance'
import { createLabelTextOf, type LabelledSheet } from './labelTexts'

export interface OlderLabels {
  readonly rowId: string
  readonly templateId: string
  readonly pieces: number
  /** What they are to say. Null when their template is gone. */
  readonly text: string | null
}

/**
 * Labels on garments that say something else than the sheet does now, in its order. Where nobody
 * can know, because their record is old or their template gone, `countsUnknown` decides.
 */
export function olderLabels(
  balance: LabelBalance,
  sheet: LabelledSheet,
  templates: readonly Pick<Template, 'id' | 'elements'>[],
  { countsUnknown } = { countsUnknown: false },
): OlderLabels[] {
  return balance.templateIds.flatMap((templateId) => {
    const elements = templates.find(({ id }) => id === templateId)?.elements
    const labelTextOf = elements && createLabelTextOf(elements, sheet)
    return sheet.rows.flatMap(({ id: rowId, cells }) => {
      const out = balance.out(rowId, templateId)
      if (out === 0) return []
      const text = labelTextOf?.(cells) ?? null
      const older = text === null ? 0 : balance.older(rowId, templateId, text)
      const unknown = text === null ? out : balance.unknown(rowId, templateId)
      const pieces = older + (countsUnknown ? unknown : 0)
      return pieces > 0 ? { rowId, templateId, pieces, text } : []
    })
  })
}
