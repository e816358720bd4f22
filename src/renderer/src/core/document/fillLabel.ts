import { appConfig } from '@/config/appConfig'
import { isRecord, type JsonRecord } from './jsonRecord'
import { LABEL_LENGTHS } from './labelFields'
import { roundMeasurements } from './recordFill'

/**
 * A copy with a row gap, rounded; a value that is no record is left for the check to judge. The
 * label of a template gets no other field here: one that older files lack is optional in the rules.
 */
export function fillLabel(label: unknown): unknown {
  if (!isRecord(label)) return label
  const filled = { ...migrateLabelLayout(label) }
  roundMeasurements(filled, LABEL_LENGTHS)
  return filled
}

/** Older files have one gap for both directions. */
function migrateLabelLayout(label: JsonRecord): JsonRecord {
  if (label.rowGap !== undefined) return label
  const rowGap = typeof label.gap === 'number' ? label.gap : appConfig.labelLayout.gap.defaultMm
  return { ...label, rowGap }
}
