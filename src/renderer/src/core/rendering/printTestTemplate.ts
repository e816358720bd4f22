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
import { overhang, rectsIntersect, type MmRect, type MmSize } from '../geometry/mmRect'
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
 * label, and a corner square that is cut off tells of a wrong feed. A low or narrow label leaves out
 * what would be cut or covered: a code that cannot be scanned would blame the printer. Needs the
 * barcode encoder.
 */
export function createPrintTestTemplate(
  width: number,
  height: number,
  dpi: number = printRules.printerDpi,
): LabelElement[] {
  const marks = frame(width, height)
  const stack = fullestStack({ width, height }, marks.slice(1), dpi)
  const footerHeight = FOOTER_LINES * CAPTION_LINE_MM
  const footerY = onLabel(height - CORNER_MARK_MM - CAPTION_GAP_MM - footerHeight)
  const footer = caption('test_footer', FOOTER_TEXT, width, { y: footerY, height: footerHeight })
  const hasRoom = !stack.some((placed) => rectsIntersect(placed, footer))
  return [...marks, ...stack, ...(hasRoom ? [footer] : [])].map((unstacked, index) => ({
    ...unstacked,
    zIndex: index + 1,
  }))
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

/** What stands in the middle of the label, one below the other. */
type Piece = MmSize & { readonly gapMm: number; readonly placed: (box: MmRect) => UnstackedElement }

function fullestStack(
  label: MmSize,
  corners: readonly MmRect[],
  dpi: number,
): readonly UnstackedElement[] {
  const [barcode, qrcode, size] = pieces(label, dpi)
  const stacks = [
    [barcode, qrcode, size],
    [barcode, qrcode],
    [barcode, size],
    [barcode],
    [qrcode, size],
    [qrcode],
  ]
  const isClear = (placed: MmRect) =>
    overhang(placed, label) <= 0 && !corners.some((corner) => rectsIntersect(placed, corner))
  return stacks.map((stack) => centred(stack, label)).find((stack) => stack.every(isClear)) ?? []
}

function centred(stack: readonly Piece[], label: MmSize): UnstackedElement[] {
  const gapBefore = (index: number) => (index === 0 ? 0 : (stack[index]?.gapMm ?? 0))
  const total = stack.reduce((sum, { height }, index) => sum + gapBefore(index) + height, 0)
  let y = roundMm((label.height - total) / 2)
  return stack.map(({ width, height, placed }, index) => {
    const box = { x: roundMm((label.width - width) / 2), y: roundMm(y + gapBefore(index)) }
    y = box.y + height
    return placed({ ...box, width, height })
  })
}

function pieces(label: MmSize, dpi: number): [Piece, Piece, Piece] {
  const { widthMm, heightMm, sideMm } = measureCodes()
  const size = `${oneDecimal(label.width)} x ${oneDecimal(label.height)} mm  ${dpi}dpi`
  return [
    {
      width: widthMm,
      height: heightMm,
      gapMm: 0,
      placed: (box) => ({
        ...element('test_barcode', 'barcode', box, TEST_BARCODE_CONTENT),
        barcode: TEST_BARCODE,
      }),
    },
    {
      width: sideMm,
      height: sideMm,
      gapMm: QRCODE_GAP_MM,
      placed: (box) => ({
        ...element('test_qrcode', 'qrcode', box, TEST_QRCODE_CONTENT),
        qrcode: TEST_QRCODE,
      }),
    },
    {
      width: onLabel(label.width - 2 * CAPTION_MARGIN_MM),
      height: CAPTION_LINE_MM,
      gapMm: CAPTION_GAP_MM,
      placed: (box) => caption('test_size_caption', size, label.width, box),
    },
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
