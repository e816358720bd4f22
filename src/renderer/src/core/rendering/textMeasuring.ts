import type { TextStyle } from '../document/records'
import { cssPxToMm, ptToCssPx } from '../units'
import { cssFontFamily } from './cssFontFamily'
import { createLabelCanvas } from './labelCanvas'
import type { MeasureWidth } from './textFitting'

/**
 * A screen may round each glyph to its pixels; paper does not, and would cut the text off. Browsers
 * from before 2025 round whatever they are told, which no longer counts at this zoom.
 */
const ROUNDING_ZOOM = 16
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
    const { context, zoom } = (measuring ??= startMeasuring())
    context.font = `${fontWeight} ${ptToCssPx(fontSizePt, zoom)}px ${family}`
    const { width } = context.measureText(widestForm(text))
    return cssPxToMm(width, zoom)
  }
}

function widestForm(text: string): string {
  const withTabs = text.replaceAll('\t', WIDEST_TAB)
  return /\p{Script=Han}/u.test(text) ? withTabs.replaceAll('—', CHINESE_DASH) : withTabs
}

/** One canvas measures every text of the page: making one costs more than the measurement. */
let measuring: ReturnType<typeof startMeasuring> | undefined

function startMeasuring() {
  if (typeof document === 'undefined') {
    throw new Error('文字测量需要 DOM 环境（Canvas），当前环境不可用。')
  }
  const context = createLabelCanvas().getContext('2d')
  if (!context) throw new Error('无法获取 Canvas 2D 上下文，文字测量失败。')
  context.textRendering = 'geometricPrecision'
  context.font = '12.3px sans-serif'
  const isRounded = Number.isInteger(context.measureText('0').width)
  return { context, zoom: isRounded ? ROUNDING_ZOOM : 1 }
}
