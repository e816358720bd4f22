/*
 * Names the fields of a label layout, tells which are lengths, and compares two labels field by
 * field. The list of lengths also serves the rounding of labels.
 */
import type { LabelLayout } from './records'

/** Files hold the lengths with two decimals. */
const IS_LENGTH: Readonly<Record<keyof LabelLayout, boolean>> = {
  width: true,
  height: true,
  unit: false,
  cols: false,
  rows: false,
  gap: true,
  rowGap: true,
  marginTop: true,
  marginLeft: true,
  orientation: false,
  safeMargin: true,
}

/**
 * The record type demands an entry for each layout field, so a new one cannot be left out of the
 * comparison.
 */
const LABEL_FIELDS = Object.keys(IS_LENGTH) as (keyof LabelLayout)[]
export const LABEL_LENGTHS = LABEL_FIELDS.filter(isLength)

/** Before it was filled, a label may have one gap for both directions. */
type ComparedLabel = Omit<LabelLayout, 'rowGap'> & Partial<Pick<LabelLayout, 'rowGap'>>

export interface LabelComparison<Label extends ComparedLabel = LabelLayout> {
  matches: boolean
  current: Label
  imported: Label
}

export function compareTemplateLabels<C extends ComparedLabel, I extends ComparedLabel>(
  current: C,
  imported: I,
): LabelComparison<C | I> {
  // The spread comes last, so a row gap of its own wins over the gap.
  const [left, right] = [current, imported].map((label) => ({ rowGap: label.gap, ...label }))
  const matches = LABEL_FIELDS.every((field) => left?.[field] === right?.[field])
  return { matches, current, imported }
}

function isLength(
  field: keyof LabelLayout,
): field is Exclude<keyof LabelLayout, 'unit' | 'orientation'> {
  return IS_LENGTH[field]
}
