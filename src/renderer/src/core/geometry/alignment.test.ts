/*
 * Pins where boxes go when they are aligned or spaced out, and that boxes already in place are
 * left out of the result.
 */
import { describe, expect, it } from 'vitest'
import { align, distribute, type AlignDirection, type ElementBox } from './alignment'

const label = { width: 40, height: 30 }
/**
 * Both axes get the same numbers, so a case can check either direction with one box.
 */
const box = (id: string, x: number, width: number): ElementBox => ({
  id,
  x,
  y: x,
  width,
  height: width,
})

describe('align', () => {
  it.each<{ direction: AlignDirection; x: number; y: number }>([
    { direction: 'right', x: 32.5, y: 3 },
    { direction: 'hcenter', x: 16.25, y: 3 },
    { direction: 'vcenter', x: 3, y: 11.25 },
    { direction: 'bottom', x: 3, y: 22.5 },
  ])('moves a single box to the label: $direction', ({ direction, x, y }) => {
    expect(align([box('a', 3, 7.5)], direction, label)).toEqual([{ id: 'a', x, y }])
  })

  // Together the boxes reach from 0 to 25. Box c, 20 wide at 5, already ends there, so aligning
  // right moves only a and b, to 25 − 10 = 15.
  it.each<{ direction: AlignDirection; moved: string[]; x: number }>([
    { direction: 'left', moved: ['b', 'c'], x: 0 },
    { direction: 'hcenter', moved: ['a', 'b', 'c'], x: 7.5 },
    { direction: 'right', moved: ['a', 'b'], x: 15 },
  ])('lines several up with each other: $direction', ({ direction, moved, x }) => {
    const boxes = [box('a', 0, 10), box('b', 4, 10), box('c', 5, 20)]
    const updates = align(boxes, direction, label)
    expect(updates.map(({ id }) => id)).toEqual(moved)
    expect(updates[0]?.x).toBe(x)
  })

  it('moves nothing that is in place', () => {
    expect(align([box('a', 0, 10)], 'left', label)).toEqual([])
    expect(align([], 'left', label)).toEqual([])
  })
})

describe('distribute', () => {
  it('spaces the centres of boxes of any size', () => {
    // The centres are 5, 8, 25 and 35, so the interval is 10. Box b goes to centre 15, that is x
    // 10; c is at 25 already and is left out.
    const boxes = [box('d', 34, 2), box('b', 3, 10), box('a', 4, 2), box('c', 23, 4)]
    expect(distribute(boxes, 'horizontal')).toEqual([{ id: 'b', x: 10, y: 3 }])
    expect(distribute(boxes, 'vertical')).toEqual([{ id: 'b', x: 3, y: 10 }])
  })

  it('orders boxes with the same centre by their ids', () => {
    // Both a and b have their centre at 10. By id a comes first and stays, so b moves to 15,
    // halfway to c at 20.
    const boxes = [box('c', 15, 10), box('b', 5, 10), box('a', 9, 2)]
    expect(distribute(boxes, 'horizontal')).toEqual([{ id: 'b', x: 10, y: 5 }])
  })

  it('needs three boxes', () => {
    expect(distribute([box('a', 0, 1), box('b', 9, 1)], 'horizontal')).toEqual([])
  })
})
