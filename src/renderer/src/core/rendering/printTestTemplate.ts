import { printRules } from '@/config/printRules'
import {
  BARCODE_DEFAULTS,
  QRCODE_DEFAULTS,
  SHAPE_DEFAULTS,
  TEXT_DEFAULTS,
  type BarcodeStyle,
  type ElementType,
  type LabelElement,
  type TextStyle,
} from '../document/records'
import type { MmRect } from '../geometry/mmRect'
import { roundDecimals, roundMm } from '../units'
import { measureBarcode } from './barcodes/barcode'
import { measureQRCode } from './barcodes/qrcode'

const TEST_BARCODE_CONTENT = 'TEST12345'
const TEST_QRCODE_CONTENT = 'TESTQR123'
const FOOTER_TEXT = '打印测试页 · 请用卡尺测量边框尺寸'
const QRCODE_GAP_MM = 3
const CORNER_MARK_MM = 5
const BORDER_STROKE_MM = printRules.minStrokeWidthMm
const CAPTION_FONT_PT = 8
const CAPTION_LINE_MM = 5
const CAPTION_GAP_MM = 2
const CAPTION_MARGIN_MM = printRules.defaultSafeMarginMm
const FOOTER_LINES = 2

const TEST_BARCODE: BarcodeStyle = { ...BARCODE_DEFAULTS, barHeight: 12, textSize: 8 }
const TEST_QRCODE = QRCODE_DEFAULTS
const CAPTION_STYLE: TextStyle = {
  ...TEXT_DEFAULTS,
  fontSize: CAPTION_FONT_PT,
  lineHeight: 1.25,
  letterSpacing: 0,
  align: 'center',
  verticalAlign: 'middle',
  minFontSize: printRules.minFontSizePt,
}

type UnstackedElement = Omit<LabelElement, 'zIndex'>

/**
 * A label that shows whether a printer keeps sizes and places: its border measures exactly the
 * label, and a corner square that is cut off tells of a wrong feed. Needs the barcode encoder.
 */
export function createPrintTestTemplate(
  width: number,
  height: number,
  dpi: number = printRules.printerDpi,
): LabelElement[] {
  const footerHeight = FOOTER_LINES * CAPTION_LINE_MM
  const footerY = onLabel(height - CORNER_MARK_MM - CAPTION_GAP_MM - footerHeight)
  return [
    ...frame(width, height),
    ...centreBlock(width, height, dpi),
    caption('test_footer', FOOTER_TEXT, width, { y: footerY, height: footerHeight }),
  ].map((unstacked, index) => ({ ...unstacked, zIndex: index + 1 }))
}

function frame(width: number, height: number): UnstackedElement[] {
  const shape = { ...SHAPE_DEFAULTS, strokeWidth: BORDER_STROKE_MM, radius: 0 }
  const right = roundMm(width - CORNER_MARK_MM)
  const bottom = roundMm(height - CORNER_MARK_MM)
  const corner = (id: string, x: number, y: number) => ({
    ...element(id, 'rect', { x, y, width: CORNER_MARK_MM, height: CORNER_MARK_MM }),
    shape: { ...shape, fillColor: printRules.printColor },
  })
  return [
    { ...element('test_border', 'rect', { x: 0, y: 0, width, height }), shape },
    corner('test_corner_tl', 0, 0),
    corner('test_corner_tr', right, 0),
    corner('test_corner_bl', 0, bottom),
    corner('test_corner_br', right, bottom),
  ]
}

function centreBlock(width: number, height: number, dpi: number): UnstackedElement[] {
  const { widthMm, heightMm, sideMm } = measureCodes()
  const blockHeight = heightMm + QRCODE_GAP_MM + sideMm + CAPTION_GAP_MM + CAPTION_LINE_MM
  const barcodeY = onLabel((height - blockHeight) / 2)
  const qrcodeY = roundMm(barcodeY + heightMm + QRCODE_GAP_MM)
  const captionY = roundMm(qrcodeY + sideMm + CAPTION_GAP_MM)
  const bars = { x: onLabel((width - widthMm) / 2), y: barcodeY, width: widthMm, height: heightMm }
  const square = { x: onLabel((width - sideMm) / 2), y: qrcodeY, width: sideMm, height: sideMm }
  const size = `${oneDecimal(width)} x ${oneDecimal(height)} mm  ${dpi}dpi`
  return [
    { ...element('test_barcode', 'barcode', bars, TEST_BARCODE_CONTENT), barcode: TEST_BARCODE },
    { ...element('test_qrcode', 'qrcode', square, TEST_QRCODE_CONTENT), qrcode: TEST_QRCODE },
    caption('test_size_caption', size, width, { y: captionY, height: CAPTION_LINE_MM }),
  ]
}

function measureCodes() {
  const barcode = measureBarcode({
    content: TEST_BARCODE_CONTENT,
    moduleWidth: TEST_BARCODE.moduleWidth,
    heightMm: TEST_BARCODE.barHeight,
    quietZoneMm: TEST_BARCODE.quietZone,
    textSizePt: TEST_BARCODE.textSize,
  })
  if (!barcode) throw new Error('打印测试页的条码内容不应为空')
  const qrcode = measureQRCode({ content: TEST_QRCODE_CONTENT, ...TEST_QRCODE })
  if (!qrcode) throw new Error('打印测试页的二维码内容不应为空')
  return { widthMm: barcode.widthMm, heightMm: barcode.heightMm, sideMm: qrcode.sizeMm }
}

function caption(
  id: string,
  text: string,
  labelWidth: number,
  band: Pick<MmRect, 'y' | 'height'>,
): UnstackedElement {
  const width = onLabel(labelWidth - 2 * CAPTION_MARGIN_MM)
  return {
    ...element(id, 'text', { x: CAPTION_MARGIN_MM, width, ...band }, text),
    text: CAPTION_STYLE,
  }
}

function element(id: string, type: ElementType, box: MmRect, value = ''): UnstackedElement {
  return {
    id,
    type,
    name: id,
    ...box,
    rotation: 0,
    locked: false,
    visible: true,
    source: { mode: 'static', value, prefix: '', suffix: '', emptyBehavior: 'blank' },
  }
}

function onLabel(mm: number): number {
  return Math.max(0, roundMm(mm))
}

function oneDecimal(mm: number): string {
  return roundDecimals(mm, 1).toFixed(1)
}
