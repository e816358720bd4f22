/*
 * Checks that labels count as equal only when each length is, with a missing row gap read as the
 * gap.
 */
import { expect, it } from 'vitest'
import { createEmptyProject } from './fillDefaults'
import { compareTemplateLabels } from './labelFields'

it('compares the paper of two templates', () => {
  const { label } = createEmptyProject()
  // As in an older file, only the one gap is left.
  const { rowGap: _rowGap, ...unfilled } = label
  expect(compareTemplateLabels(label, { ...unfilled }).matches).toBe(true)
  expect(compareTemplateLabels(label, { ...label, width: 45.01 }).matches).toBe(false)
  expect(compareTemplateLabels(label, { ...label, rowGap: 3 }).matches).toBe(false)
})
