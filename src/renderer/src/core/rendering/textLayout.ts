import type { TextStyle } from '../document/records'
import type { PxSize } from '../geometry/canvasView'
import { ptToCssPx } from '../units'
import { cssFontFamily } from './cssFontFamily'
import { createLabelCanvas } from './labelCanvas'
import { printedLine, type LineRun } from './printedLine'

interface TextFont {
  readonly font: string
  readonly letterSpacing: string
}

/** From the top left corner of the box to the start of its baseline. */
export interface TextRun extends LineRun {
  readonly y: number
}

interface TextLayout extends TextFont {
  readonly runs: readonly TextRun[]
}

/** The share of the free room that lies before the text. No printed line is ever justified. */
const LEAD = { left: 0, justify: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 }
/** A font reports its ascent in whole pixels, which at this size is exact enough for every other. */
const REFERENCE_SIZE_PX = 1000

/**
 * Sets a text in its box, whose size is in pixels at zoom 1, as the printed page does: lines never
 * wrap, and may pass the box.
 */
export function layOutText(text: string, style: TextStyle, box: PxSize): TextLayout {
  const { linePitch, firstBaseline } = lineMetrics(text, style, box.height)
  const font = {
    font: fontOf(style, ptToCssPx(style.fontSize, 1)),
    letterSpacing: `${ptToCssPx(style.letterSpacing, 1)}px`,
  }
  const context = measureContext(font)
  const runs = linesOf(text).flatMap((line, index) => {
    const printed = printedLine(line, context)
    const indent = Math.max(0, box.width - printed.width) * LEAD[style.align]
    const y = firstBaseline + index * linePitch
    return printed.runs.map((run) => ({ ...run, x: indent + run.x, y }))
  })
  return { ...font, runs }
}

/** In pixels; the baseline counts from the top of the box. */
export function lineMetrics(text: string, style: TextStyle, boxHeightPx: number) {
  const sizePx = ptToCssPx(style.fontSize, 1)
  const linePitch = sizePx * style.lineHeight
  const top = (boxHeightPx - linesOf(text).length * linePitch) * LEAD[style.verticalAlign]
  const reference = measureContext({ font: fontOf(style, REFERENCE_SIZE_PX), letterSpacing: '0px' })
  const { fontBoundingBoxAscent, fontBoundingBoxDescent } = reference.measureText('')
  const belowMiddle = (fontBoundingBoxAscent - fontBoundingBoxDescent) / 2 / REFERENCE_SIZE_PX
  return { linePitch, firstBaseline: top + linePitch / 2 + belowMiddle * sizePx }
}

export function applyFont(context: CanvasRenderingContext2D, font: TextFont): void {
  context.font = font.font
  context.letterSpacing = font.letterSpacing
  // Where the system fits glyphs to its screen's pixels, a long line would drift off its print.
  context.textRendering = 'geometricPrecision'
}

function fontOf({ fontWeight, fontFamily }: TextStyle, sizePx: number): string {
  return `${fontWeight} ${sizePx}px ${cssFontFamily(fontFamily)}`
}

/** A line break at the very end begins no further line. */
function linesOf(text: string): string[] {
  return text.replace(/(\r\n?|\n)$/, '').split(/\r\n?|\n/)
}

let sharedContext: CanvasRenderingContext2D | null = null

export function measureContext(font: TextFont): CanvasRenderingContext2D {
  sharedContext ??= createLabelCanvas().getContext('2d')
  if (!sharedContext) throw new Error('The page gives no drawing context.')
  applyFont(sharedContext, font)
  return sharedContext
}
