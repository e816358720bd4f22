import { Rect } from 'fabric/es'
import { designer } from '@/config/designTokens'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { columnsRead } from '@/core/document/columnBinding'
import type { LabelElement } from '@/core/document/records'
import { cssFontFamily } from '@/core/rendering/cssFontFamily'
import { ptToCssPx } from '@/core/units'
import { dashArray, MODEL_ZOOM, toScenePx } from './sceneUnits'

const texts = scene.designer
const { fieldPlaceholder: fieldPalette, pendingPlaceholder: pendingPalette } = designer.canvas

/** Stands for content that comes from the sheet, or for a code that has nothing to draw. */
export class PlaceholderBox extends Rect {
  label = ''
  private labelFont = ''
  private labelColor = ''

  show(element: LabelElement): void {
    const isField = element.type === 'field' || element.source.mode === 'column'
    const palette = isField ? fieldPalette : pendingPalette
    const strokeWidth = toScenePx(designer.shape.strokeWidthMm)
    this.set({
      width: Math.max(0, toScenePx(element.width) - strokeWidth),
      height: Math.max(0, toScenePx(element.height) - strokeWidth),
      fill: palette.fill,
      stroke: palette.stroke,
      strokeWidth,
      strokeDashArray: dashArray('dashed'),
    })
    this.label = isField ? fieldLabel(element) : emptyCodeLabel(element)
    this.labelFont = labelFontOf(element)
    this.labelColor = palette.label
  }

  override _render(context: CanvasRenderingContext2D): void {
    super._render(context)
    // The outline of the rectangle is still the current path.
    context.clip()
    context.font = this.labelFont
    context.fillStyle = this.labelColor
    context.textAlign = 'center'
    context.textBaseline = 'middle'
    context.fillText(this.label, 0, 0)
  }
}

function fieldLabel({ source }: LabelElement): string {
  const columnNames = columnsRead(source).map(({ columnName }) => columnName)
  return texts.fieldPlaceholder(columnNames.filter(Boolean).join('、') || texts.unboundField)
}

function emptyCodeLabel({ type }: LabelElement): string {
  return type === 'qrcode' ? texts.qrcode.emptyPlaceholder : texts.barcode.emptyPlaceholder
}

function labelFontOf({ text, barcode }: LabelElement): string {
  const sizePt = barcode?.textSize ?? text?.fontSize ?? designer.text.fontSizePt
  const sizePx = ptToCssPx(Math.max(printRules.minFontSizePt, sizePt), MODEL_ZOOM)
  return `${sizePx}px ${cssFontFamily(text?.fontFamily ?? designer.text.fontFamily)}, sans-serif`
}
