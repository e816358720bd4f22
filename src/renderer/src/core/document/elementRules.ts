import { printRules } from '@/config/printRules'
import { numbers, optional, required, texts, type FieldRule } from './fieldRules'
import { BARCODE_SYMBOLOGIES, ELEMENT_NAMES, SOURCE_MODES, type SourceMode } from './records'

export const ELEMENT_RULES = [
  required('id', 'string'),
  required('type', 'string', Object.keys(ELEMENT_NAMES)),
  required('name', 'string'),
  ...numbers('x', 'y', 'width', 'height'),
  required('rotation', 'number', [0]),
  required('zIndex', 'number'),
  required('locked', 'boolean', [false]),
  required('visible', 'boolean', [true]),
  optional('required', 'boolean'),
  required('source', 'object'),
  ...['text', 'barcode', 'shape', 'qrcode', 'image'].map((key) => optional(key, 'object')),
]

export const TEXT_RULES = [
  required('fontFamily', 'string'),
  required('fontSize', 'number'),
  required('fontWeight', 'string', ['normal', 'bold']),
  ...numbers('lineHeight', 'letterSpacing'),
  required('align', 'string', ['left', 'center', 'right', 'justify']),
  required('verticalAlign', 'string', ['top', 'middle', 'bottom']),
  required('color', 'string', [printRules.printColor]),
  required('overflow', 'string', ['shrink', 'ellipsis']),
  required('minFontSize', 'number'),
]

export const BARCODE_RULES = [
  required('format', 'string', ['CODE128']),
  ...numbers('moduleWidth', 'barHeight'),
  required('showText', 'boolean'),
  ...numbers('textSize', 'quietZone'),
  optional('symbology', 'string', BARCODE_SYMBOLOGIES),
  optional('fit', 'string', ['stretch', 'module']),
  optional('fontFamily', 'string'),
  optional('fontWeight', 'string', ['normal', 'bold']),
]

export const SHAPE_RULES = [
  required('strokeWidth', 'number'),
  required('strokeStyle', 'string', ['solid', 'dashed', 'dotted']),
  required('strokeColor', 'string', [printRules.printColor]),
  required('fillColor', 'nullableString', [null, printRules.printColor]),
  required('radius', 'number'),
]

export const SOURCE_RULES = [
  required('mode', 'string', SOURCE_MODES),
  ...texts('prefix', 'suffix'),
  required('emptyBehavior', 'string', ['hide', 'blank', 'placeholder']),
]

const COLUMN_REF_RULES = texts('columnKey', 'columnName')

export const RULES_OF_MODE: Readonly<Record<SourceMode, readonly FieldRule[]>> = {
  static: texts('value'),
  column: COLUMN_REF_RULES,
  serial: [
    ...numbers('start', 'step', 'padLength'),
    required('increment', 'string', ['piece', 'row']),
    ...COLUMN_REF_RULES,
  ],
  date: [required('format', 'string'), required('offsetDays', 'number'), ...COLUMN_REF_RULES],
  batch: [required('value', 'string'), ...COLUMN_REF_RULES],
  concat: [required('parts', 'array'), ...COLUMN_REF_RULES],
  lookup: [
    ...COLUMN_REF_RULES,
    required('mapping', 'object'),
    required('fallback', 'string', ['original', 'blank', 'mark']),
  ],
  price: [
    ...COLUMN_REF_RULES,
    required('decimals', 'number'),
    required('thousandsSeparator', 'boolean'),
  ],
}

export const PART_RULES = [required('kind', 'string', ['text', 'column', 'variable'])]

export const RULES_OF_PART_KIND: ReadonlyMap<unknown, readonly FieldRule[]> = new Map([
  ['text', texts('value')],
  ['column', COLUMN_REF_RULES],
  ['variable', [required('source', 'object')]],
])
