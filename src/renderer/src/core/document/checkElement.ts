/*
 * Checks one element of a template and appends a message for each fault it finds, prefixed with
 * the path of the field. An element without a type or of an unknown kind is settled first; the
 * rest go through the general rules, then their source, then the parts for text, barcode, shape
 * and QR Code. Nothing is thrown or changed, so one pass can collect several faults.
 */
import { checkSource } from './checkSource'
import { BARCODE_RULES, ELEMENT_RULES, SHAPE_RULES, TEXT_RULES } from './elementRules'
import { checkNested, checkObject } from './fieldRules'
import { isRecord, type JsonRecord } from './jsonRecord'
import { ELEMENT_NAMES, QRCODE_EC_LEVELS } from './records'
import { isVariableMode } from './sourceModes'

/** An entry without a type cannot be drawn, moved or deleted: reading a file drops it. */
export function hasType(element: unknown): element is JsonRecord {
  return isRecord(element) && element.type !== undefined
}

/** A newer version may know more kinds: its elements are kept as they are. */
export function isForeignKind(element: JsonRecord): boolean {
  // Own keys only, so that a type like "toString", which plain objects inherit, still counts as
  // foreign.
  return typeof element.type === 'string' && !Object.hasOwn(ELEMENT_NAMES, element.type)
}

export function checkElement(element: unknown, path: string, messages: string[]): void {
  if (!hasType(element)) {
    messages.push(`${path}.type 缺失，补齐时将丢弃该元素`)
    return
  }
  // Returns without a message, so an unknown kind alone does not make the document invalid.
  if (isForeignKind(element)) return

  checkObject(element, path, ELEMENT_RULES, messages)
  const { type, source, text, barcode, shape, qrcode } = element
  checkSource(source, `${path}.source`, messages)
  // Depends on both the source and the element's type, so it is checked here, where both are at
  // hand.
  if (isRecord(source) && isVariableMode(source.mode) && type !== 'text' && type !== 'field') {
    messages.push(`${path}.source 变量来源只能用于文本或字段元素`)
  }
  checkNested(text, `${path}.text`, TEXT_RULES, messages)
  if (isRecord(barcode)) checkBarcode(barcode, `${path}.barcode`, messages)
  checkNested(shape, `${path}.shape`, SHAPE_RULES, messages)
  if (isRecord(qrcode)) checkQrcode(qrcode, `${path}.qrcode`, messages)
}

function checkBarcode(barcode: JsonRecord, path: string, messages: string[]): void {
  checkObject(barcode, path, BARCODE_RULES, messages)
  // A width of 2.5 is reported here; one that is no number at all is not.
  if (typeof barcode.moduleWidth === 'number' && !Number.isInteger(barcode.moduleWidth)) {
    messages.push(partialDots(path))
  }
}

function checkQrcode(qrcode: JsonRecord, path: string, messages: string[]): void {
  const { moduleWidth, ecLevel, quietModules } = qrcode
  // Stricter than for barcodes: any value present that is not an integer is reported, so "3" is as
  // wrong as 2.5.
  if (moduleWidth !== undefined && !Number.isInteger(moduleWidth)) {
    messages.push(partialDots(path))
  }
  if (ecLevel !== undefined && !QRCODE_EC_LEVELS.some((level) => level === ecLevel)) {
    messages.push(`${path}.ecLevel 必须是 ${QRCODE_EC_LEVELS.join(' / ')}`)
  }
  // NaN and Infinity are numbers by type but are reported too.
  if (quietModules !== undefined && !Number.isFinite(quietModules)) {
    messages.push(`${path}.quietModules 必须是 number`)
  }
}

function partialDots(path: string): string {
  return `${path}.moduleWidth 必须是整数 dot，非整数会导致扫码不稳定，拒绝保存`
}
