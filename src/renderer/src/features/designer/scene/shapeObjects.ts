import { FabricObject, Rect } from 'fabric/es'
import { printRules } from '@/config/printRules'
import { SHAPE_DEFAULTS, type LabelElement, type ShapeStyle } from '@/core/document/records'
import { dashArray, toScenePx } from './sceneUnits'

/** Its stroke lies inside its box, which only a stroke of more than half its size widens. */
export class RectShape extends Rect {
  show({ width, height, shape = SHAPE_DEFAULTS }: LabelElement): void {
    const stroke = strokeOf(shape)
    const outerWidth = Math.max(toScenePx(width), 2 * stroke.strokeWidth)
    const outerHeight = Math.max(toScenePx(height), 2 * stroke.strokeWidth)
    const outerRadius = Math.min(toScenePx(shape.radius), outerWidth / 2, outerHeight / 2)
    const radius = Math.max(0, outerRadius - stroke.strokeWidth / 2)
    this.set({
      ...stroke,
      width: outerWidth - stroke.strokeWidth,
      height: outerHeight - stroke.strokeWidth,
      fill: shape.fillColor === null ? null : printRules.printColor,
      rx: radius,
      ry: radius,
    })
  }
}

/** Along the top or the left edge of its box, whichever is longer. */
export class LineShape extends FabricObject {
  show({ width, height, shape = SHAPE_DEFAULTS }: LabelElement): void {
    const isHorizontal = width >= height
    this.set({
      ...strokeOf(shape),
      width: isHorizontal ? toScenePx(width) : 0,
      height: isHorizontal ? 0 : toScenePx(height),
    })
  }

  override _render(context: CanvasRenderingContext2D): void {
    const { width, height, strokeWidth } = this
    // The library leaves room for half a stroke before the start too, where a line has none.
    const x = -width / 2 - (height === 0 ? strokeWidth / 2 : 0)
    const y = -height / 2 - (height === 0 ? 0 : strokeWidth / 2)
    context.beginPath()
    context.moveTo(x, y)
    context.lineTo(x + width, y + height)
    this._renderStroke(context)
  }
}

/** The printer has one ink, whatever colour a file names. */
function strokeOf({ strokeWidth, strokeStyle }: ShapeStyle) {
  return {
    stroke: printRules.printColor,
    strokeWidth: toScenePx(Math.max(printRules.minStrokeWidthMm, strokeWidth)),
    strokeDashArray: dashArray(strokeStyle),
  }
}
