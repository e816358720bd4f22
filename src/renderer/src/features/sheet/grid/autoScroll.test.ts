import { expect, it } from 'vitest'
import { autoScrollStep } from './autoScroll'

it.each([
  { at: 'far beyond the end', pointer: 500, step: 28 },
  { at: 'ten pixels inside the end', pointer: 390, step: 8.4 },
  { at: 'on the inner border of the zone', pointer: 376, step: 0 },
  { at: 'a hair inside the zone', pointer: 376.5, step: 1 },
  { at: 'in the middle', pointer: 250, step: 0 },
  { at: 'on the start', pointer: 100, step: -14.4 },
  { at: 'where it was pressed near the end', pressedAt: 390, pointer: 390, step: 0 },
  { at: 'drifting along the last row', pressedAt: 390, pointer: 397, step: 0 },
  { at: 'on the way back from the end', pressedAt: 398, pointer: 380, step: 0 },
  { at: 'beyond the end after a press near it', pressedAt: 390, pointer: 400, step: 14.4 },
])('scrolls by $step $at', ({ pressedAt = 250, pointer, step }) => {
  expect(autoScrollStep(pointer, pressedAt, 100, 400)).toBeCloseTo(step)
})
