/*
 * Checks how many of three 100-wide groups stay: 320 holds them all, while 260 is exactly the
 * trigger's 40 plus two groups with gaps.
 */
import { expect, it } from 'vitest'
import { fittingToolbarGroups } from './fittingToolbarGroups'

it.each([
  { name: 'all, though the trigger would not fit beside them', available: 320, count: 3 },
  { name: 'those that leave room for the trigger', available: 260, count: 2 },
  { name: 'one less for a pixel less', available: 259, count: 1 },
  { name: 'none', available: 100, count: 0 },
])('keeps $name', ({ available, count }) => {
  expect(fittingToolbarGroups([100, 100, 100], available, 10, 40)).toBe(count)
})
