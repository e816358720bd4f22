/*
 * Runs the box of a new element through clicks and drags on a paper of 50 by 50 mm. Each row gives
 * the two ends of the pointer's way and the box as x, y, width, height.
 */
import { expect, it } from 'vitest'
import type { CreateTool } from '../designerTools/tools'
import { resolveCreateRect } from './createRect'

// A text is 30 by 8 by default, so the click at 45, 49 is pulled back to 50 - 30 = 20 and 50 - 8 =
// 42. The clicked line keeps its first point at 10, 10, not the smaller corner at 9.5.
it.each<{ name: string; type: CreateTool; from: number[]; to: number[]; gives: number[] }>([
  { name: 'a click', type: 'text', from: [10.004, 5], to: [10.004, 5], gives: [10, 5, 30, 8] },
  {
    name: 'a click near the edge',
    type: 'text',
    from: [45, 49],
    to: [45, 49],
    gives: [20, 42, 30, 8],
  },
  { name: 'a drag over the edge', type: 'rect', from: [45, 5], to: [60, 9], gives: [45, 5, 15, 4] },
  { name: 'a drag back', type: 'rect', from: [20, 20], to: [10, 15], gives: [10, 15, 10, 5] },
  { name: 'a narrow drag', type: 'rect', from: [0, 0], to: [0.5, 3], gives: [0, 0, 1, 3] },
  { name: 'a square', type: 'qrcode', from: [0, 0], to: [12, 30], gives: [0, 0, 12, 12] },
  { name: 'a small square', type: 'qrcode', from: [0, 0], to: [3, 30], gives: [0, 0, 5, 5] },
  { name: 'a clicked square', type: 'qrcode', from: [4, 4], to: [4.5, 4], gives: [4, 4, 18, 18] },
  { name: 'a level line', type: 'line', from: [40, 10], to: [10, 12], gives: [10, 10, 30, 0.2] },
  { name: 'an upright line', type: 'line', from: [10, 40], to: [9, 10], gives: [10, 10, 0.2, 30] },
  {
    name: 'a clicked line',
    type: 'line',
    from: [10, 10],
    to: [9.5, 9.5],
    gives: [10, 10, 30, 0.2],
  },
])('$name', ({ type, from, to, gives }) => {
  const point = ([x = 0, y = 0]: number[]) => ({ x, y })
  const rect = resolveCreateRect(type, point(from), point(to), { width: 50, height: 50 })
  // Relies on the key order x, y, width, height in which the result is built.
  expect(Object.values(rect)).toEqual(gives)
})
