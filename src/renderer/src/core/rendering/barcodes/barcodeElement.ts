import type { BarcodeStyle, LabelElement } from '@/core/document/records'
import { emptyOutcome, resolveContent } from '../elementContent'
import { reportIssue } from '../labelIssue'
import { bitmapLength, labelLength } from '../markup'
import type { LabelBitmap, LabelBitmapCache, LabelDrawing } from '../types'
import { renderBarcode, renderStretchedBarcode } from './barcode'
import { drawOnce } from './barcodeCache'
import { BarcodeContentError } from './barcodeContentError'
import { isBeyondBox } from './barcodeMetrics'
import type { BarcodeRenderOptions, StretchedBarcodeOptions } from './barcodeOptions'
import { bitmapMarkup, placeholderMarkup } from './codeMarkup'

type Box = Pick<LabelElement, 'width' | 'height'>

export function renderBarcodeElement(
  element: LabelElement,
  style: BarcodeStyle,
  drawing: LabelDrawing,
): string {
  const { raw, empty } = resolveContent(element, drawing)
  const report = (kind: 'barcode-empty' | 'barcode-overflow', detail: string) =>
    reportIssue(drawing, element, kind, detail)
  if (empty) {
    const outcome = emptyOutcome(element)
    if (outcome !== null) return outcome
    report('barcode-empty', '条码内容为空，已用占位文字代替')
    return placeholderMarkup(element, style.textSize)
  }
  const bitmap = loadOrRefuse(raw, style, element, drawing.barcodeCache)
  if (bitmap instanceof BarcodeContentError) {
    report('barcode-empty', `${bitmap.message}，已用占位文字代替`)
    return placeholderMarkup(element, style.textSize)
  }
  if (!bitmap) return ''
  for (const detail of overflows(bitmap, element)) report('barcode-overflow', detail)
  return bitmapMarkup(element, bitmap, raw)
}

function loadOrRefuse(
  content: string,
  style: BarcodeStyle,
  box: Box,
  cache: LabelBitmapCache | undefined,
): LabelBitmap | BarcodeContentError | null {
  try {
    return loadBarcode(content, style, box, cache)
  } catch (error) {
    if (error instanceof BarcodeContentError) return error
    throw error
  }
}

export function loadBarcode(
  content: string,
  style: BarcodeStyle,
  box: Box,
  cache?: LabelBitmapCache,
): LabelBitmap | null {
  const symbol = symbolOptions(content, style)
  return style.fit === 'stretch'
    ? drawOnce(cache, { ...symbol, boxWidthMm: box.width, boxHeightMm: box.height }, stretched)
    : drawOnce(
        cache,
        { ...symbol, moduleWidth: style.moduleWidth, heightMm: style.barHeight },
        fixed,
      )
}

function stretched(options: StretchedBarcodeOptions): LabelBitmap | null {
  const bitmap = renderStretchedBarcode(options)
  if (!bitmap) return null
  const { dataUrl, widthMm, heightMm, tooNarrow, tooShort } = bitmap
  return { dataUrl, widthMm, heightMm, problem: { tooNarrow, tooShort } }
}

function fixed(options: BarcodeRenderOptions): LabelBitmap | null {
  const bitmap = renderBarcode(options)
  return bitmap && { dataUrl: bitmap.dataUrl, widthMm: bitmap.widthMm, heightMm: bitmap.heightMm }
}

export function symbolOptions(content: string, style: BarcodeStyle) {
  return {
    content,
    quietZoneMm: style.quietZone,
    showText: style.showText,
    textSizePt: style.textSize,
    fontFamily: style.fontFamily,
    fontWeight: style.fontWeight,
    symbology: style.symbology,
  }
}

function overflows({ widthMm, heightMm, problem }: LabelBitmap, box: Box): string[] {
  const needed = { width: bitmapLength(widthMm), height: bitmapLength(heightMm) }
  const given = { width: labelLength(box.width), height: labelLength(box.height) }
  const details: string[] = []
  if (problem?.tooNarrow) {
    details.push(
      `元素框宽 ${given.width} 放不下这个条码，已按最窄的条打印，实际需要 ${needed.width}`,
    )
  }
  if (problem?.tooShort) {
    details.push(`元素框高 ${given.height} 放不下条码下方的文字，条码实际需要 ${needed.height} 高`)
  }
  if (!problem && isBeyondBox(widthMm, box.width)) {
    details.push(`条码实际需要 ${needed.width}，元素框宽只有 ${given.width}`)
  }
  if (!problem && isBeyondBox(heightMm, box.height)) {
    details.push(`条码实际需要 ${needed.height} 高，元素框高只有 ${given.height}`)
  }
  return details
}
