import { expect, it } from 'vitest'
import { ticksOf } from './drawRuler'

it.each([
  { zoom: 1, offset: 40, numbers: ['-10 at 2', '0 at 40', '10 at 78', '20 at 116'] },
  { zoom: 0.25, offset: 0, numbers: ['0 at 0', '50 at 47', '100 at 94'] },
  { zoom: 3, offset: -100, numbers: ['10 at 13', '15 at 70'] },
])('numbers 100 pixels of a ruler at zoom $zoom', ({ zoom, offset, numbers }) => {
  const majors = ticksOf({ zoom, offset, length: 100 }).filter(({ isMajor }) => isMajor)
  expect(majors.map(({ mm, position }) => `${mm} at ${position}`)).toEqual(numbers)
})
