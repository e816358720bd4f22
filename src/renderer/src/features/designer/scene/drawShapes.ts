import { printRules } from '@/config/printRules'
import { SHAPE_DEFAULTS, type LabelElement, type ShapeStyle } from '@/core/document/records'
import type { Drawing } from './drawing'
import { dashesOf, sceneSize, toScenePx } from './sceneUnits'

/** Its stroke lies inside its box, which only a stroke of more than half its size widens. */
export function drawRect(element: LabelElement): Drawing {
  const { shape = SHAPE_DEFAULTS } = element
  const box = sceneSize(element)
  const stroke = strokePx(shape)
  const [width, height] = [Math.max(box.width, 2 * stroke), Math.max(box.height, 2 * stroke)]
  const outerRadius = Math.min(toScenePx(shape.radius), width / 2, height / 2)
  const radius = Math.max(0, outerRadius - stroke / 2)
  return {
    width,
    height,
    draw(context) {
      context.beginPath()
      context.roundRect(stroke / 2, stroke / 2, width - stroke, height - stroke, radius)
      context.fillStyle = printRules.printColor
      if (shape.fillColor !== null) context.fill()
      strokeAs(context, shape)
    },
  }
}

/** Along the top or the left edge of its box, whichever is longer. */
export function drawLine(element: LabelElement): Drawing {
  const { shape = SHAPE_DEFAULTS } = element
  const box = sceneSize(element)
  const stroke = strokePx(shape)
  const isHorizontal = box.width >= box.height
  return {
    width: isHorizontal ? box.width : stroke,
    height: isHorizontal ? stroke : box.height,
    draw(context) {
      const middle = stroke / 2
      context.beginPath()
      context.moveTo(isHorizontal ? 0 : middle, isHorizontal ? middle : 0)
      context.lineTo(isHorizontal ? box.width : middle, isHorizontal ? middle : box.height)
      strokeAs(context, shape)
    },
  }
}

function strokePx({ strokeWidth }: ShapeStyle): number {
  return toScenePx(Math.max(printRules.minStrokeWidthMm, strokeWidth))
}

/** The printer has one ink, whatever colour a file names. */
function strokeAs(context: CanvasRenderingContext2D, shape: ShapeStyle): void {
  context.strokeStyle = printRules.printColor
  context.lineWidth = strokePx(shape)
  context.setLineDash(dashesOf(shape.strokeStyle))
  context.stroke()
}
