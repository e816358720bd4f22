/*
 * Checks which elements a marquee picks, the box around several of them, and toggling an id in a
 * selection.
 */
import { expect, it } from 'vitest'
import type { LabelElement } from '../document/records'
import { newElement } from '../templates/newElement'
import { elementsIntersecting, toggleId } from './elementPicking'
import { boundingBox, marqueeRect } from './mmRect'

function element(id: string, x: number, change: object = {}): LabelElement {
  const size = { width: 10, height: 10 }
  // The change is spread last, so it can override the type and visibility.
  return { ...newElement('rect', { x, y: 0 }, size, []), id, ...change }
}

it('picks the visible elements that a marquee touches', () => {
  const elements = [
    element('touched', 0),
    element('inside', 12),
    element('hidden', 12, { visible: false }),
    element('of a newer version', 12, { type: 'table' }),
    element('outside', 25.01),
  ]
  // The corners come in reverse and span 10 to 25 by 10 to 20. "touched" ends at 10, 10 and shares
  // just that corner, while "outside" starts 0.01 beyond.
  const marquee = marqueeRect({ x: 25, y: 20 }, { x: 10, y: 10 })
  expect(elementsIntersecting(elements, marquee)).toEqual(['touched', 'inside'])
  expect(boundingBox(elements.slice(0, 2))).toEqual({ x: 0, y: 0, width: 22, height: 10 })
  expect(boundingBox([])).toBeNull()
})

it('toggles an id at the end', () => {
  expect([toggleId(['a', 'b'], 'a'), toggleId(['a'], 'c')]).toEqual([['b'], ['a', 'c']])
})
