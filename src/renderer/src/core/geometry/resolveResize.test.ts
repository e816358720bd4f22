/*
 * Checks how a pointer's way on a handle becomes a new box, first with snapping off, so that
 * sizes, anchors and proportions show alone, then with it on. The second table also looks at the
 * guides, which may be shown only for edges that really ended on their line. The last test covers
 * the rule that tells which axis of a line is locked.
 */
import { describe, expect, it } from 'vitest'
import type { MmRect } from './mmRect'
import { lockedAxisFor, type ResizeHandle } from './resizeHandle'
import { resolveResize, type ResizeOptions } from './resolveResize'
import type { SnapContext } from './snapping'

/**
 * With snapping off the dragged edges are merely rounded. Once a test turns it on, the centre
 * lines lie at 30 across and 20 down.
 */
const free: SnapContext = {
  others: [],
  canvas: { width: 60, height: 40 },
  safeMargin: 2,
  enabled: false,
}

/** As x, y, width, height. */
const rectOf = ([x = 0, y = 0, width = 0, height = 0]: readonly number[]): MmRect => ({
  x,
  y,
  width,
  height,
})

/**
 * Boxes are written as x, y, width, height, and `by` is the whole way since the handle was
 * pressed.
 */
interface Resize {
  name: string
  box: number[]
  handle: ResizeHandle
  by: [number, number]
  keys?: 'shift' | 'alt'
  options?: ResizeOptions
  gives: number[]
}

describe('resolveResize', () => {
  // With Alt the left edge goes from 5 to 2, 8 from the centre at 10, so the width is 16. At the
  // smallest height the width would be 1 and the height 1 / 2, so the height is held at 1, the
  // width becomes 2, and y moves to (10 - 1) / 2 = 4.5. A locked axis switches the proportions
  // off, so Shift changes nothing on a line.
  it.each<Resize>([
    { name: 'a corner', box: [2, 2, 10, 5], handle: 'nw', by: [1, -1], gives: [3, 1, 9, 6] },
    {
      name: 'an edge dragged past the other side',
      box: [2, 2, 10, 5],
      handle: 'e',
      by: [-15, 9],
      gives: [2, 2, 1, 5],
    },
    {
      name: 'a far side that stays put at the smallest size',
      box: [2, 2, 10, 5],
      handle: 'w',
      by: [15, 0],
      gives: [11, 2, 1, 5],
    },
    {
      name: 'both sides with Alt',
      box: [5, 5, 10, 4],
      handle: 'w',
      by: [-3, 0],
      keys: 'alt',
      gives: [2, 5, 16, 4],
    },
    {
      name: 'a corner with Shift, led by the longer way',
      box: [0, 0, 20, 10],
      handle: 'se',
      by: [4, 1],
      keys: 'shift',
      gives: [0, 0, 24, 12],
    },
    {
      name: 'a corner with Shift, led by its height',
      box: [10, 10, 20, 10],
      handle: 'nw',
      by: [1, -5],
      keys: 'shift',
      gives: [0, 5, 30, 15],
    },
    {
      name: 'proportions that stop at the smallest height',
      box: [0, 0, 20, 10],
      handle: 'e',
      by: [-19, 0],
      keys: 'shift',
      gives: [0, 4.5, 2, 1],
    },
    {
      name: 'a square from one edge, about the middle of the other axis',
      box: [0, 0, 10, 10],
      handle: 'e',
      by: [4, 0],
      options: { square: true, minSize: 5 },
      gives: [0, -2, 14, 14],
    },
    {
      name: 'the length of a line',
      box: [0, 5, 30, 0.2],
      handle: 'ne',
      by: [5, -5],
      keys: 'shift',
      options: { lockedAxis: 'y' },
      gives: [0, 5, 35, 0.2],
    },
    {
      name: 'not the thickness of a line',
      box: [0, 5, 30, 0.2],
      handle: 'n',
      by: [5, -5],
      options: { lockedAxis: 'y' },
      gives: [0, 5, 30, 0.2],
    },
    {
      name: 'a box without height, which has no proportions',
      box: [0, 0, 20, 0],
      handle: 'se',
      by: [4, 3],
      keys: 'shift',
      gives: [0, 0, 24, 3],
    },
  ])('resizes $name', ({ box, handle, by: [x, y], keys, options, gives }) => {
    const modifiers = { shift: keys === 'shift', alt: keys === 'alt' }
    // Rows without options pass undefined, which lets the defaults of resolveResize apply.
    const resized = resolveResize(rectOf(box), handle, { x, y }, modifiers, free, options)
    expect(resized).toEqual({ rect: rectOf(gives), guides: [] })
  })

  // The free corner brings its edges to 29.7 and 19.8, both near a centre line. With Shift the
  // width leads, and the height follows as 25 / 2 = 12.5, so no horizontal guide is left. The side
  // handle ignores the bottom edge, though it lies at 19.9. In the last row the right edge would
  // snap from 30.1 to 30, but that leaves a width of 0.8; held at 1, the edge ends at 30.2 and its
  // guide is dropped.
  it.each<Omit<Resize, 'name' | 'options'> & { name: string; guides: string[] }>([
    {
      name: 'both edges of a free corner',
      box: [5, 5, 20, 10],
      handle: 'se',
      by: [4.7, 4.8],
      gives: [5, 5, 25, 15],
      guides: ['v30', 'h20'],
    },
    {
      name: 'only the leading edge of a corner that keeps its proportions',
      box: [5, 5, 20, 10],
      handle: 'se',
      by: [4.7, 4.6],
      keys: 'shift',
      gives: [5, 5, 25, 12.5],
      guides: ['v30'],
    },
    {
      name: 'only the dragged edge of a side',
      box: [5, 5.1, 20, 14.8],
      handle: 'e',
      by: [4.7, 0],
      gives: [5, 5.1, 25, 14.8],
      guides: ['v30'],
    },
    {
      name: 'no edge that the smallest size keeps off its line',
      box: [29.2, 7, 20, 5],
      handle: 'e',
      by: [-19.1, 0],
      gives: [29.2, 7, 1, 5],
      guides: [],
    },
  ])('snaps $name', ({ box, handle, by: [x, y], keys, gives, guides }) => {
    const modifiers = { shift: keys === 'shift', alt: keys === 'alt' }
    const context = { ...free, enabled: true }
    const resized = resolveResize(rectOf(box), handle, { x, y }, modifiers, context)
    expect(resized.rect).toEqual(rectOf(gives))
    // Turns a guide into text such as "v30"; vertical guides come before horizontal ones.
    expect(resized.guides.map((guide) => guide.orientation + guide.position)).toEqual(guides)
  })
})

it('locks the thickness of lines only', () => {
  // Equal sides count as a level line, so its height is the one locked.
  expect([
    lockedAxisFor('line', { width: 30, height: 0.2 }),
    lockedAxisFor('line', { width: 0.2, height: 30 }),
    lockedAxisFor('line', { width: 5, height: 5 }),
    lockedAxisFor('rect', { width: 30, height: 0.2 }),
  ]).toEqual(['y', 'x', 'y', null])
})
