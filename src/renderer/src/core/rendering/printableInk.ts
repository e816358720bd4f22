import { printRules } from '@/config/printRules'
import type { LabelElement, ShapeStyle, TextStyle } from '../document/records'
import { reportIssue } from './labelIssue'
import type { LabelDrawing } from './types'

type ColorField = keyof Pick<TextStyle & ShapeStyle, 'color' | 'strokeColor' | 'fillColor'>

/** A label printer has one ink: any other colour would come out as a grid of dots. */
export function forceBlack(
  color: string | null | undefined,
  field: ColorField,
  element: LabelElement,
  drawing: LabelDrawing,
): string {
  const black = printRules.printColor
  if (color && color !== black) {
    reportIssue(drawing, element, 'color-forced', `${field} 为 ${color}，已强制改为 ${black}`)
  }
  return black
}

export function clampStrokeWidth(
  widthMm: number,
  element: LabelElement,
  drawing: LabelDrawing,
): number {
  const minimum = printRules.minStrokeWidthMm
  if (Number.isFinite(widthMm) && widthMm >= minimum) return widthMm
  const detail = `线宽 ${widthMm}mm 低于最小可打印线宽 ${minimum}mm，已按 ${minimum}mm 输出`
  reportIssue(drawing, element, 'stroke-too-thin', detail)
  return minimum
}
