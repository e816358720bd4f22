/*
 * Checks which line a moving box snaps to, how ties are settled, and how the resulting guide is
 * named. Most cases go straight to computeSnap, one passes through resolveMove and describeGuide
 * as a drag would, and one tries considerLine alone, where distances can be set finely.
 */
import { describe, expect, it } from 'vitest'
import type { MmRect } from './mmRect'
import { resolveMove } from './resolveMove'
import { computeSnap, considerLine, type SnapContext } from './snapping'
import { describeGuide } from './snapTarget'

/**
 * Gives vertical lines at 0, 2, 10, 18 and 20, and horizontal ones at 0, 2, 50, 98 and 100.
 */
const label: SnapContext = {
  others: [],
  canvas: { width: 20, height: 100 },
  safeMargin: 2,
  enabled: true,
}

/** Boxes that meet only sideways. */
const box = (x: number, width: number): MmRect => ({ x, y: 30.7, width, height: 5 })
/**
 * Far enough below the moving box that no horizontal line comes within reach, so y stays 30.7.
 */
const other = (x: number, width: number): MmRect => ({ x, y: 60, width, height: 5 })

describe('computeSnap', () => {
  // The box from 10.3 to 15.3 is 0.3 from the centre line at 10 and also 0.3 from an element at
  // 15.6; the label's line has the better priority. The tiny box has its end at 1.9, nearer to the
  // margin at 2 than its start or centre, so it moves by 0.1.
  it.each<{ name: string; moving: MmRect; others?: MmRect[]; x: number; guide: number | null }>([
    { name: 'the centre to the centre line', moving: box(6.8, 6), x: 7, guide: 10 },
    {
      name: 'at exactly the threshold',
      moving: box(4.5, 2.6),
      others: [other(5, 9)],
      x: 5,
      guide: 5,
    },
    { name: 'not beyond it', moving: box(4.49, 2.6), others: [other(5, 9)], x: 4.49, guide: null },
    {
      name: 'to the nearer line, whatever it is',
      moving: box(10.3, 5),
      others: [other(10.5, 30)],
      x: 10.5,
      guide: 10.5,
    },
    {
      name: 'to the label before another element at the same distance',
      moving: box(10.3, 5),
      others: [other(15.6, 30)],
      x: 10,
      guide: 10,
    },
    {
      name: 'to the first of two elements at the same distance',
      moving: box(5, 1.3),
      others: [other(5.2, 30), other(4.8, 40)],
      x: 5.2,
      guide: 5.2,
    },
    {
      name: 'a box smaller than the threshold by its nearest part',
      moving: box(1.7, 0.2),
      x: 1.8,
      guide: 2,
    },
  ])('$name', ({ moving, others = [], x, guide }) => {
    const guides = guide === null ? [] : [{ orientation: 'v', position: guide }]
    expect(computeSnap({ ...label, moving, others })).toEqual({ x, y: 30.7, guides })
  })

  it('takes distances that differ only by rounding for the same', () => {
    const hit = { line: 5, anchorOffset: 0, distance: 0.3, priority: 3 }
    const moving = { start: 0, size: 0 }
    // 0.0000005 is within the epsilon, so priority decides; 0.0002 is not, so the nearer hit
    // stays.
    expect(considerLine(hit, 0.3000005, 0, moving, 0.5)?.priority).toBe(0)
    expect(considerLine(hit, 0.3002, 0, moving, 0.5)).toBe(hit)
  })

  it('snaps both axes and tells what to', () => {
    // Down the label, the end at 99.9 is 0.1 from the edge at 100 and the centre at 97.9 is 0.1
    // from the margin at 98. Both would give y = 96, but the edge wins the tie and names the
    // guide.
    const { rect, guides } = resolveMove(
      { x: 0, y: 0, width: 4, height: 4 },
      { x: 2.204, y: 95.9 },
      label,
    )
    expect(rect).toEqual({ x: 2, y: 96, width: 4, height: 4 })
    expect(guides.map((guide) => describeGuide(guide, label.canvas, 2))).toEqual([
      'safeMargin',
      'canvasEdge',
    ])
  })

  it('follows the pointer when it is off', () => {
    // The centre at 9.804 would reach the line at 10 if snapping were on; the position is still
    // rounded.
    expect(computeSnap({ ...label, moving: box(6.804, 6), enabled: false })).toEqual({
      x: 6.8,
      y: 30.7,
      guides: [],
    })
  })
})

it.each([
  { position: 10, target: 'canvasCenter' },
  { position: 20, target: 'canvasEdge' },
  { position: 18, target: 'safeMargin' },
  { position: 7, target: 'element' },
])('a guide at $position mm is $target', ({ position, target }) => {
  expect(describeGuide({ orientation: 'v', position }, label.canvas, 2)).toBe(target)
})
