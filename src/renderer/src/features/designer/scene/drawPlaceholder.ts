import { designer } from '@/config/designTokens'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { columnsRead } from '@/core/document/columnBinding'
import type { LabelElement } from '@/core/document/records'
import { codeRefusal } from '@/core/rendering/barcodes/codeFit'
import { cssFontFamily } from '@/core/rendering/cssFontFamily'
import { ptToCssPx } from '@/core/units'
import type { Drawing } from './drawing'
import { dashesOf, MODEL_ZOOM, sceneSize, toScenePx } from './sceneUnits'

const texts = scene.designer
const LINE_HEIGHT = 1.2
const { fieldPlaceholder: fieldPalette, pendingPlaceholder: pendingPalette } = designer.canvas

/** Stands for content that comes from the sheet, or for a code that has nothing to draw. */
export function drawPlaceholder(element: LabelElement): Drawing {
  const isField = element.type === 'field' || element.source.mode === 'column'
  const palette = isField ? fieldPalette : pendingPalette
  const label = isField ? fieldLabel(element) : (codeRefusal(element) ?? emptyCodeLabel(element))
  const sizePx = labelSizeOf(element)
  const pitchPx = LINE_HEIGHT * sizePx
  const stroke = toScenePx(designer.shape.strokeWidthMm)
  const box = sceneSize(element)
  const [width, height] = [Math.max(0, box.width - stroke), Math.max(0, box.height - stroke)]
  const fitting = Math.max(1, Math.floor(height / pitchPx))
  return {
    ...box,
    draw(context) {
      context.beginPath()
      context.rect(stroke / 2, stroke / 2, width, height)
      context.fillStyle = palette.fill
      context.fill()
      context.strokeStyle = palette.stroke
      context.lineWidth = stroke
      context.setLineDash(dashesOf('dashed'))
      context.stroke()
      context.clip()

      context.font = `${sizePx}px ${labelFamilyOf(element)}`
      context.fillStyle = palette.label
      context.textAlign = 'center'
      context.textBaseline = 'middle'
      context.translate((width + stroke) / 2, (height + stroke) / 2)
      const broken = brokenLines(label, width, context)
      const lines = broken.slice(0, fitting)
      if (broken.length > fitting) lines[fitting - 1] = `${lines.at(-1)?.slice(0, -1)}…`
      lines.forEach((line, index) =>
        context.fillText(line, 0, (index - (lines.length - 1) / 2) * pitchPx),
      )
    },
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
