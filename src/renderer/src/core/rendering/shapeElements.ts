/*
 * Turns a rectangle or a line element into the HTML of one empty div, whose inline style carries
 * all the ink. Both renderers first put the stroke width and the colours through clampStrokeWidth
 * and forceBlack, and build the style only from what those return.
 */
import type { LabelElement, ShapeStyle } from '../document/records'
import { labelLength, positionStyle, styleAttr } from './markup'
import { clampStrokeWidth, forceBlack } from './printableInk'
import type { LabelDrawing } from './types'

export function renderRectElement(
  element: LabelElement,
  { strokeWidth, strokeStyle, strokeColor, fillColor, radius }: ShapeStyle,
  drawing: LabelDrawing,
): string {
  const width = clampStrokeWidth(strokeWidth, element, drawing)
  const color = forceBlack(strokeColor, 'strokeColor', element, drawing)
  const style = styleAttr([
    ...positionStyle(element.x, element.y, element.width, element.height),
    `border:${labelLength(width)} ${strokeStyle} ${color}`,
    fillColor === null ? '' : `background:${forceBlack(fillColor, 'fillColor', element, drawing)}`,
    radius > 0 ? `border-radius:${labelLength(radius)}` : '',
  ])
  return `<div style="${style}"></div>`
}

/** The line lies along the top or the left edge of its box, whichever is longer. */
export function renderLineElement(
  element: LabelElement,
  { strokeWidth, strokeStyle, strokeColor }: ShapeStyle,
  drawing: LabelDrawing,
): string {
  const { x, y, width, height } = element
  const thickness = clampStrokeWidth(strokeWidth, element, drawing)
  const color = forceBlack(strokeColor, 'strokeColor', element, drawing)
  const isHorizontal = width >= height
  // The shorter side gives way to the stroke: a line of 40 by 3 gets a box 40 wide and one stroke
  // high. Equal sides count as horizontal.
  const box = isHorizontal
    ? positionStyle(x, y, width, thickness)
    : positionStyle(x, y, thickness, height)
  const edge = isHorizontal ? 'border-top' : 'border-left'
  // A background has no dash pattern, so only a solid line can fill its box; other styles need a
  // border.
  const ink =
    strokeStyle === 'solid'
      ? `background:${color}`
      : `${edge}:${labelLength(thickness)} ${strokeStyle} ${color}`
  return `<div style="${styleAttr([...box, ink])}"></div>`
}
