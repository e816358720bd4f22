/*
 * Checks the paper length for one and two templates, with one or two labels side by side.
 */
import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { formatPaperUsage } from './paperUsage'

/**
 * With 40 mm a page, 25 labels take 1000 mm; in pairs they need 13 pages, 520 mm, shown as 0.5.
 */
const label = { ...createEmptyProject(40, 40).label, marginTop: 0 }
const inPairs = { ...label, cols: 2 }

it.each([
  { pieces: 0, labels: [label], metres: '0.0' },
  { pieces: 25, labels: [label], metres: '1.0' },
  { pieces: 25, labels: [inPairs], metres: '0.5' },
  { pieces: 25, labels: [inPairs, inPairs], metres: '1.0' },
  { pieces: 25, labels: [label, { ...label, height: 80 }], metres: '3.0' },
])('$pieces of each of $labels.length templates take $metres m', ({ pieces, labels, metres }) => {
  expect(formatPaperUsage(pieces, labels)).toBe(metres)
})
