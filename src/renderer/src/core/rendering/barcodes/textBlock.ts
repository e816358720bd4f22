import { printRules } from '@/config/printRules'
import { createLabelCanvas } from '../labelCanvas'
import { band, type DotSpan } from './bitmap'
import type { Band } from './png'

/** A canvas that one outsized text made larger than this is not handed on to the next. */
const KEPT_CANVAS_DOTS = 256 * 1024

let shared: CanvasRenderingContext2D | null = null

interface TextBlock {
  readonly widthDot: number
  readonly heightDot: number
  /** Bars that reach into the block from above, and how far. */
  readonly guardBars: readonly DotSpan[]
  readonly guardDot: number
}

/** The rows under the bars; `draw` finds white paper of the block's size. */
export function textBands(
  { widthDot, heightDot, guardBars, guardDot }: TextBlock,
  draw: (context: CanvasRenderingContext2D) => void,
): Band[] {
  const context = openPaper(widthDot, heightDot)
  draw(context)
  const { data } = context.getImageData(0, 0, widthDot, heightDot)
  return Array.from({ length: heightDot }, (_, row) => {
    const rowBand = band(widthDot, 1, row < guardDot ? guardBars : [])
    darken(rowBand.greys, data.subarray(row * widthDot * 4, (row + 1) * widthDot * 4))
    return rowBand
  })
}

function darken(greys: Uint8Array, pixels: Uint8ClampedArray): void {
  for (let dot = 0; dot < greys.length; dot += 1) {
    const grey = pixels[dot * 4] ?? 0
    if (grey < (greys[dot] ?? 0)) greys[dot] = grey
  }
}

/** All barcodes of the page share a canvas: one of its own would cost each more than its bars. */
function openPaper(widthDot: number, heightDot: number): CanvasRenderingContext2D {
  shared ??= createContext()
  const { canvas } = shared
  const grownDots = Math.max(canvas.width, widthDot) * Math.max(canvas.height, heightDot)
  if (grownDots > KEPT_CANVAS_DOTS) canvas.width = canvas.height = 1
  if (canvas.width < widthDot) canvas.width = widthDot
  if (canvas.height < heightDot) canvas.height = heightDot
  shared.fillStyle = printRules.paperColor
  shared.fillRect(0, 0, widthDot, heightDot)
  return shared
}

function createContext(): CanvasRenderingContext2D {
  if (typeof document === 'undefined') {
    throw new Error('条码渲染需要 DOM 环境（Canvas），当前环境不可用。')
  }
  const canvas = createLabelCanvas()
  // Each reading copies the whole canvas: it grows only as far as texts need it.
  canvas.width = canvas.height = 1
  // Kept in ordinary memory: each text is read back at once.
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('无法获取 Canvas 2D 上下文，条码渲染失败。')
  return context
}
