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
const LINE_HEIGHT = 1.2
const { fieldPlaceholder: fieldPalette, pendingPlaceholder: pendingPalette } = designer.canvas

/** Stands for content that comes from the sheet, or for a code that has nothing to draw. */
export class PlaceholderBox extends Rect {
  label = ''
  private labelFont = ''
  private labelSizePx = 0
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
    this.labelSizePx = labelSizeOf(element)
    this.labelFont = `${this.labelSizePx}px ${labelFamilyOf(element)}`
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
    const pitchPx = LINE_HEIGHT * this.labelSizePx
    const fitting = Math.max(1, Math.floor(this.height / pitchPx))
    const broken = brokenLines(this.label, this.width, context)
    const lines = broken.slice(0, fitting)
    if (broken.length > fitting) lines[fitting - 1] = `${lines.at(-1)?.slice(0, -1)}…`
    lines.forEach((line, index) =>
      context.fillText(line, 0, (index - (lines.length - 1) / 2) * pitchPx),
    )
  }
}

function fieldLabel({ source }: LabelElement): string {
  const columnNames = columnsRead(source).map(({ columnName }) => columnName)
  return texts.fieldPlaceholder(columnNames.filter(Boolean).join('、') || texts.unboundField)
}

function emptyCodeLabel({ type }: LabelElement): string {
  return type === 'qrcode' ? texts.qrcode.emptyPlaceholder : texts.barcode.emptyPlaceholder
}

function labelSizeOf({ text, barcode }: LabelElement): number {
  const sizePt = barcode?.textSize ?? text?.fontSize ?? designer.text.fontSizePt
  return ptToCssPx(Math.max(printRules.minFontSizePt, sizePt), MODEL_ZOOM)
}

function labelFamilyOf({ text }: LabelElement): string {
  return `${cssFontFamily(text?.fontFamily ?? designer.text.fontFamily)}, sans-serif`
}

/** Chinese may break anywhere but before a mark that closes something. */
function brokenLines(label: string, widthPx: number, context: CanvasRenderingContext2D): string[] {
  const lines = ['']
  for (const part of label.match(/.[、〕]*/gsu) ?? []) {
    const start = lines[lines.length - 1] ?? ''
    if (start && context.measureText(start + part).width > widthPx) lines.push(part)
    else lines[lines.length - 1] = start + part
  }
  return lines
}
