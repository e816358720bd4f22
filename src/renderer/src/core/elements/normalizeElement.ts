/*
 * Brings elements into the form that a template holds: lengths rounded, QR codes square, and the
 * module sizes of codes within the print rules. A patch is first laid over its element, and the
 * result then takes the same way as a new element, so an edit meets the same checks. Values out of
 * range are not corrected but end in a RangeError.
 */
import { printRules } from '@/config/printRules'
import type {
  BarcodeStyle,
  ElementSource,
  ElementType,
  LabelElement,
  QrcodeStyle,
  ShapeStyle,
  TextStyle,
} from '../document/records'
import { clone } from '../identifiers'
import { roundMm } from '../units'
import { barcodeStyle, qrcodeStyle, shapeStyle, textStyle } from './elementStyles'
import { isKnownElement } from './isKnownElement'

/**
 * Distributes over a union, so a patch may name fields of one mode of a source without the rest.
 */
type Fields<T> = T extends unknown ? Partial<T> : never

/** The nested records name only the fields that change. */
export interface ElementPatch extends Partial<
  Omit<LabelElement, 'source' | 'text' | 'barcode' | 'shape' | 'qrcode'>
> {
  source?: Fields<ElementSource>
  text?: Partial<TextStyle>
  barcode?: Partial<BarcodeStyle>
  shape?: Partial<ShapeStyle>
  qrcode?: Partial<QrcodeStyle>
}

/** Every element passes here before it enters a template. */
export function normalizeElement(element: LabelElement): LabelElement {
  // Everything below writes to this result, nested records included, so it relies on clone to
  // leave the caller's element as it was.
  const result = clone(element)
  result.x = roundMm(result.x)
  result.y = roundMm(result.y)
  result.width = roundMm(result.width)
  result.height = roundMm(result.height)
  if (result.type === 'qrcode') {
    // Taken from the rounded sides. The position stays, only the size changes.
    result.width = result.height = qrcodeSide(result)
    if (result.qrcode) assertQrcodeStyle(result.qrcode)
  }
  if (result.barcode) {
    assertModuleWidth(result.barcode.moduleWidth)
    result.barcode.barHeight = roundMm(result.barcode.barHeight)
    result.barcode.quietZone = roundMm(result.barcode.quietZone)
  }
  if (result.shape) {
    result.shape.strokeWidth = roundMm(result.shape.strokeWidth)
    result.shape.radius = roundMm(result.shape.radius)
  }
  return result
}

/** Fields that the patch does not name stay, also when a source gets another mode. */
export function patchElement(element: LabelElement, patch: ElementPatch): LabelElement {
  // The nested records are taken out first, as spreading them with the other fields would replace
  // each record as a whole. One that the element lacks starts from the defaults, and one that the
  // patch does not name is not added.
  const { source, text, barcode, shape, qrcode, ...fields } = patch
  return normalizeElement({
    ...element,
    ...fields,
    source: merge(element.source, source),
    ...(text && { text: merge(element.text ?? textStyle(), text) }),
    ...(barcode && { barcode: merge(element.barcode ?? barcodeStyle(), barcode) }),
    ...(shape && { shape: merge(element.shape ?? shapeStyle(), shape) }),
    ...(qrcode && { qrcode: merge(element.qrcode ?? qrcodeStyle(), qrcode) }),
  })
}

/**
 * One level deep. A missing patch changes nothing, but a field given as undefined does overwrite.
 */
function merge<T extends object>(record: T, patch: object | undefined): T {
  return { ...record, ...patch }
}

/** The square that fits the box and still scans. */
export function qrcodeSide({ width, height }: { width: number; height: number }): number {
  // The minimum wins over the box: with a minimum of 5, a box of 12 × 3 gives 5, more than its
  // height.
  return Math.max(printRules.qrcode.minSizeMm, Math.min(width, height))
}

export function assertSupportedType(type: string): asserts type is ElementType {
  if (!isKnownElement({ type })) throw new RangeError(`V1 不支持元素类型：${type}`)
}

function assertModuleWidth(value: number): void {
  const { minModuleWidth, maxModuleWidth } = printRules
  assertWholeWithin('条码 moduleWidth', value, minModuleWidth, maxModuleWidth)
}

function assertQrcodeStyle({ moduleWidth, quietModules }: QrcodeStyle): void {
  const { qrcode } = printRules
  assertWholeWithin('二维码 moduleWidth', moduleWidth, qrcode.minModuleWidth, qrcode.maxModuleWidth)
  assertWholeWithin(
    '二维码 quietModules',
    quietModules,
    qrcode.minQuietModules,
    qrcode.maxQuietModules,
  )
}

function assertWholeWithin(name: string, value: number, min: number, max: number): void {
  // Both limits are allowed; NaN and fractions fail the integer test.
  if (!Number.isInteger(value) || value < min || value > max) {
    throw new RangeError(`${name} 必须是 ${min} 到 ${max} 的整数`)
  }
}
