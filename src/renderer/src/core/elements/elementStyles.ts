import {
  BARCODE_DEFAULTS,
  QRCODE_DEFAULTS,
  SHAPE_DEFAULTS,
  TEXT_DEFAULTS,
  type BarcodeStyle,
  type ColumnRef,
  type ElementSource,
  type ElementType,
  type QrcodeStyle,
  type ShapeStyle,
  type TextStyle,
} from '../document/records'

export interface SourceInit {
  value?: string
  columnBinding?: ColumnRef
}

/** What a new element shows: a column, its own text, or for a field a column yet to be chosen. */
export function sourceFor(kind: ElementType, init: SourceInit = {}): ElementSource {
  const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
  const unbound = kind === 'field' ? { columnKey: '', columnName: '' } : undefined
  const binding = init.columnBinding ?? unbound
  if (!binding) return { ...affixes, mode: 'static', value: init.value ?? '' }
  const { columnKey, columnName } = binding
  return { ...affixes, mode: 'column', columnKey, columnName }
}

export function textStyle(): TextStyle {
  return { ...TEXT_DEFAULTS }
}

/** New barcodes follow their box; those of files without a fit keep the size of their modules. */
export function barcodeStyle(): BarcodeStyle {
  const { symbology: _absentMeansCode128, ...style } = BARCODE_DEFAULTS
  return { ...style, fit: 'stretch' }
}

export function qrcodeStyle(): QrcodeStyle {
  return { ...QRCODE_DEFAULTS }
}

export function shapeStyle(): ShapeStyle {
  return { ...SHAPE_DEFAULTS }
}
