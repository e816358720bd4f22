/*
 * Works out new positions for boxes on a label, without changing the boxes. Aligning measures
 * against one common frame, spacing out against the centres of the two outermost boxes. Both end
 * in the same comparison, which rounds the new position and drops boxes that need no move, so an
 * empty result means that nothing is to be done.
 */
import { roundMm } from '../units'
import { boundsFor, type MmBounds, type MmRect, type MmSize } from './mmRect'

export interface ElementBox extends MmRect {
  readonly id: string
}

/** In millimetres on the label. */
export interface PositionUpdate {
  readonly id: string
  readonly x: number
  readonly y: number
}

export type AlignDirection = 'left' | 'hcenter' | 'right' | 'top' | 'vcenter' | 'bottom'
export type DistributeAxis = 'horizontal' | 'vertical'

/** Where the boxes go that have to move; a single box aligns to the label. */
export function align(
  boxes: readonly ElementBox[],
  direction: AlignDirection,
  label: MmSize,
): PositionUpdate[] {
  if (boxes.length === 0) return []
  const bounds =
    boxes.length === 1
      ? { left: 0, top: 0, right: label.width, bottom: label.height }
      : boundsFor(boxes)
  // The aligned position holds one coordinate only; spread over the box, it leaves the other as it
  // was. A null becomes an empty list, which flatMap drops.
  return boxes.flatMap((box) => {
    const { x, y } = { ...box, ...alignedPosition(box, direction, bounds) }
    return changedPosition(box, x, y) ?? []
  })
}

function alignedPosition(
  { width, height }: MmRect,
  direction: AlignDirection,
  { left, right, top, bottom }: MmBounds,
): { x: number } | { y: number } {
  switch (direction) {
    case 'left':
      return { x: left }
    case 'hcenter':
      // Twice the middle less the width, halved: between 0 and 25, a box 10 wide starts at 7.5.
      return { x: (left + right - width) / 2 }
    case 'right':
      return { x: right - width }
    case 'top':
      return { y: top }
    case 'vcenter':
      return { y: (top + bottom - height) / 2 }
    case 'bottom':
      return { y: bottom - height }
  }
}

/** Spaces the centres evenly; the first and the last box stay. */
export function distribute(boxes: readonly ElementBox[], axis: DistributeAxis): PositionUpdate[] {
  // A sorted copy; the order of the caller's boxes stays.
  const sorted = boxes.toSorted((a, b) => compareByCenter(axis, a, b))
  const [first] = sorted
  const last = sorted.at(-1)
  // With fewer than three there is no box between the ends to move.
  if (!first || !last || sorted.length < 3) return []
  const firstCenter = centerOf(axis, first)
  // Four boxes have three gaps: centres from 5 to 35 give an interval of 10.
  const interval = (centerOf(axis, last) - firstCenter) / (sorted.length - 1)
  return sorted.slice(1, -1).flatMap((box, index) => {
    // The slice leaves out the first box, so index 0 is the second one, a whole interval away.
    const center = firstCenter + interval * (index + 1)
    const isHorizontal = axis === 'horizontal'
    // From the centre back to the corner, along the chosen axis only.
    const x = isHorizontal ? center - box.width / 2 : box.x
    const y = isHorizontal ? box.y : center - box.height / 2
    return changedPosition(box, x, y) ?? []
  })
}

/** Boxes with the same centre need an order too, or each click would give another result. */
function compareByCenter(axis: DistributeAxis, a: ElementBox, b: ElementBox): number {
  const difference = centerOf(axis, a) - centerOf(axis, b)
  if (difference !== 0 || a.id === b.id) return difference
  return a.id < b.id ? -1 : 1
}

function centerOf(axis: DistributeAxis, { x, y, width, height }: MmRect): number {
  return axis === 'horizontal' ? x + width / 2 : y + height / 2
}

/** Null for a box that is there already. */
function changedPosition(box: ElementBox, x: number, y: number): PositionUpdate | null {
  // Compared after rounding, so differences that rounding removes cause no update. A box whose own
  // position is not rounded does get one, even where it stands.
  const position = { id: box.id, x: roundMm(x), y: roundMm(y) }
  return position.x === box.x && position.y === box.y ? null : position
}
