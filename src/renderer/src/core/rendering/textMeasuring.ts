import type { TextStyle } from '../document/records'
import { cssPxToMm, ptToCssPx } from '../units'
import { cssFontFamily } from './cssFontFamily'
import { createLabelCanvas } from './labelCanvas'
import type { MeasureWidth } from './textFitting'

/** Labels are measured at their own size, whatever the screen shows. */
const MEASURE_ZOOM = 1
/** A printed tab reaches to the next tab stop, at most this far; the canvas counts it as one blank. */
const WIDEST_TAB = ' '.repeat(8)
/** In a Chinese text a printed dash is as wide as this; the canvas counts a narrower Latin one. */
const CHINESE_DASH = '一'

export function createMeasurer({
  fontFamily,
  fontWeight,
}: Pick<TextStyle, 'fontFamily' | 'fontWeight'>): MeasureWidth {
  const family = cssFontFamily(fontFamily)
  return (text, fontSizePt) => {
    const context = getMeasureContext()
    context.font = `${fontWeight} ${ptToCssPx(fontSizePt, MEASURE_ZOOM)}px ${family}`
    // A screen may round each glyph to its pixels; paper does not, and would cut the text off.
    context.textRendering = 'geometricPrecision'
    const { width } = context.measureText(widestForm(text))
    return cssPxToMm(width, MEASURE_ZOOM)
  }
}

function widestForm(text: string): string {
  const withTabs = text.replaceAll('\t', WIDEST_TAB)
  return /\p{Script=Han}/u.test(text) ? withTabs.replaceAll('—', CHINESE_DASH) : withTabs
}

/** One canvas measures every text of the page: making one costs more than the measurement. */
let measureContext: CanvasRenderingContext2D | null = null

function getMeasureContext(): CanvasRenderingContext2D {
  if (typeof document === 'undefined') {
    throw new Error('文字测量需要 DOM 环境（Canvas），当前环境不可用。')
  }
  measureContext ??= createLabelCanvas().getContext('2d')
  if (!measureContext) throw new Error('无法获取 Canvas 2D 上下文，文字测量失败。')
  return measureContext
}
