/*
 * Turns a QR code element into label markup. The content is resolved first; without any, the
 * element's empty behaviour decides, and just the placeholder case is reported. Otherwise the
 * symbol comes through the drawing's bitmap cache and is compared with the box. One that is too
 * large is reported but still placed.
 */
import { printRules } from '@/config/printRules'
import type { LabelElement, QrcodeStyle } from '@/core/document/records'
import { emptyOutcome, resolveContent } from '../elementContent'
import { reportIssue } from '../labelIssue'
import { bitmapLength, labelLength } from '../markup'
import type { LabelBitmap, LabelBitmapCache, LabelDrawing } from '../types'
import { drawOnce } from './barcodeCache'
import { isBeyondBox } from './barcodeMetrics'
import { bitmapMarkup, placeholderMarkup } from './codeMarkup'
import { renderQRCode } from './qrcode'

export function renderQrcodeElement(
  element: LabelElement,
  style: QrcodeStyle,
  drawing: LabelDrawing,
): string {
  const { raw, empty } = resolveContent(element, drawing)
  if (empty) {
    const outcome = emptyOutcome(element)
    if (outcome !== null) return outcome
    reportIssue(drawing, element, 'qrcode-empty', '二维码内容为空，已用占位文字代替')
    return placeholderMarkup(element, printRules.minFontSizePt)
  }
  const bitmap = loadQrcode(raw, style, drawing.barcodeCache)
  // Without a symbol the element is left out, and no issue is reported here.
  if (!bitmap) return ''
  const boxSideMm = Math.min(element.width, element.height)
  // The symbol is square, so the shorter side of the box limits it: a box of 30 × 20 mm has room
  // for 20 mm.
  if (isBeyondBox(bitmap.widthMm, boxSideMm)) {
    const needed = bitmapLength(bitmap.widthMm)
    const detail = `二维码实际需要 ${needed} 见方，元素框只有 ${labelLength(boxSideMm)}`
    reportIssue(drawing, element, 'qrcode-overflow', detail)
  }
  return bitmapMarkup(element, bitmap, raw)
}

export function loadQrcode(
  content: string,
  style: QrcodeStyle,
  cache?: LabelBitmapCache,
): LabelBitmap | null {
  const { moduleWidth, ecLevel, quietModules } = style
  // The callback draws from `options` alone, so a setting that changes the picture has to be
  // listed here.
  return drawOnce(cache, { content, moduleWidth, ecLevel, quietModules }, (options) => {
    const symbol = renderQRCode(options)
    return symbol && { dataUrl: symbol.dataUrl, widthMm: symbol.sizeMm, heightMm: symbol.sizeMm }
  })
}
