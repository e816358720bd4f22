import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import { LABEL_LENGTHS } from '@/core/document/labelFields'
import type { LabelLayout } from '@/core/document/records'
import { roundMm } from '@/core/units'

const { labelSize, labelLayout } = appConfig
/** A label that is too wide for the printer stays so, and the dialog says why it cannot be saved. */
const SIDE = { minMm: labelSize.minMm, maxMm: labelSize.maxHeightMm }

/** A copy whose values all lie within what the dialog's fields can hold. */
export function repairedLayout(label: LabelLayout): LabelLayout {
  const gap = length(label.gap, labelLayout.gap)
  return {
    ...label,
    width: length(label.width, SIDE, labelSize.defaultWidthMm),
    height: length(label.height, SIDE, labelSize.defaultHeightMm),
    cols: count(label.cols, labelLayout.cols),
    rows: count(label.rows, labelLayout.rows),
    gap,
    rowGap: length(label.rowGap, labelLayout.gap, gap),
    marginTop: length(label.marginTop, labelLayout.margin),
    marginLeft: length(label.marginLeft, labelLayout.margin),
    safeMargin: length(label.safeMargin, labelLayout.safeMargin),
    orientation: label.orientation === 'landscape' ? 'landscape' : 'portrait',
  }
}

/** As a project keeps it. Counts are whole already: the repair and their fields see to that. */
export function savedLayout(layout: LabelLayout): LabelLayout {
  const saved = { ...layout }
  for (const field of LABEL_LENGTHS) saved[field] = roundMm(saved[field])
  return saved
}

function length(mm: number, { minMm, maxMm }: { minMm: number; maxMm: number }, fallbackMm = 0) {
  return Number.isFinite(mm) ? clamp(mm, minMm, maxMm) : fallbackMm
}

function count(value: number, { min, max }: { min: number; max: number }): number {
  return Number.isFinite(value) ? Math.round(clamp(value, min, max)) : min
}
