import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { formatPaperUsage } from './paperUsage'

it.each([
  { pieces: 0, cols: 1, metres: '0.0' },
  { pieces: 25, cols: 1, metres: '1.0' },
  { pieces: 25, cols: 2, metres: '0.5' },
])('$pieces labels in $cols columns take $metres m', ({ pieces, cols, metres }) => {
  const { label } = createEmptyProject(40, 40)
  expect(formatPaperUsage(pieces, { ...label, cols, marginTop: 0 })).toBe(metres)
})
