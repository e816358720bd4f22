import { brand } from '@brands/registry'
import { designer } from '@/config/designTokens'
import { rulerScaleFor } from '@/core/geometry/zoom'
import { mmToCssPx } from '@/core/units'

export interface Ruler {
  readonly orientation: 'horizontal' | 'vertical'
  readonly zoom: number
  /** Where the label's 0 mm lies along the ruler, in pixels like its length. */
  readonly offset: number
  readonly length: number
  /** The extent of the selection in millimetres. */
  readonly highlight: { readonly start: number; readonly end: number } | null
}

/** Fills a stretch along the ruler, as deep as given from the edge that touches the workspace. */
type FillFromEdge = (color: string, from: number, size: number, depth: number) => void

const tokens = designer.ruler
const accent = brand.theme ?? { primary: tokens.highlight, primaryWeak: tokens.highlightWeak }
const formats = new WeakMap<HTMLCanvasElement, string>()

export function drawRuler(surface: HTMLCanvasElement, ruler: Ruler, pixelRatio: number): void {
  const context = surface.getContext('2d')
  if (!context) return
  const { thicknessPx } = tokens
  const isHorizontal = ruler.orientation === 'horizontal'
  const length = Math.max(0, Math.floor(ruler.length))
  fitSurface(context, isHorizontal ? [length, thicknessPx] : [thicknessPx, length], pixelRatio)

  const fill: FillFromEdge = (color, from, size, depth) => {
    context.fillStyle = color
    if (isHorizontal) context.fillRect(from, thicknessPx - depth, size, depth)
    else context.fillRect(thicknessPx - depth, from, depth, size)
  }
  fill(tokens.bg, 0, length, thicknessPx)
  if (length === 0) return
  fill(tokens.line, 0, length, 1)
  drawHighlight(ruler, fill)

  for (const { mm, position, isMajor } of ticksOf(ruler)) {
    fill(tokens.fg, position, 1, isMajor ? tokens.majorTickPx : tokens.minorTickPx)
    if (isMajor) drawNumber(context, mm, position, isHorizontal)
  }
}

export function ticksOf({ zoom, offset, length }: Pick<Ruler, 'zoom' | 'offset' | 'length'>) {
  const { minorMm, majorMm } = rulerScaleFor(zoom)
  const stepPx = mmToCssPx(minorMm, zoom)
  const first = Math.floor(-offset / stepPx)
  const last = Math.ceil((length - offset) / stepPx)
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const step = first + index
    const mm = step * minorMm
    return { mm, position: Math.round(offset + step * stepPx), isMajor: mm % majorMm === 0 }
  })
}

/** Only when something has changed: a new surface and its font cost more than all the drawing. */
function fitSurface(
  context: CanvasRenderingContext2D,
  [width, height]: [number, number],
  ratio: number,
) {
  const surface = context.canvas
  const format = `${width} × ${height} at ${ratio}`
  if (formats.get(surface) === format) return
  formats.set(surface, format)
  surface.width = Math.max(1, Math.round(width * ratio))
  surface.height = Math.max(1, Math.round(height * ratio))
  surface.style.width = `${width}px`
  surface.style.height = `${height}px`
  context.scale(ratio, ratio)
  context.font = `${tokens.fontPx}px ${getComputedStyle(surface).fontFamily}`
  context.textBaseline = 'top'
}

function drawHighlight({ highlight, offset, zoom }: Ruler, fill: FillFromEdge): void {
  if (!highlight) return
  const from = offset + mmToCssPx(Math.min(highlight.start, highlight.end), zoom)
  const size = Math.max(1, mmToCssPx(Math.abs(highlight.end - highlight.start), zoom))
  fill(accent.primaryWeak, from, size, tokens.thicknessPx)
  fill(accent.primary, from, size, tokens.highlightBarPx)
}

/** On the upright ruler a number reads upwards. */
function drawNumber(context: CanvasRenderingContext2D, mm: number, at: number, isLevel: boolean) {
  const gap = tokens.labelGapPx
  context.save()
  if (isLevel) context.translate(at + 0.5 + gap, gap)
  else context.transform(0, -1, 1, 0, gap, at + 0.5 - gap)
  context.fillText(String(mm), 0, 0)
  context.restore()
}
