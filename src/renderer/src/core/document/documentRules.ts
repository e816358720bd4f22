import { numbers, optional, required, texts } from './fieldRules'
import { BARCODE_FORMATS } from './records'

const RANGE_MODES = ['checked', 'all', 'rows']

export const PROJECT_RULES = [
  optional('version', 'string'),
  required('meta', 'object'),
  required('label', 'object'),
  optional('templates', 'array'),
  required('activeTemplateId', 'string'),
  optional('sheet', 'object'),
  required('printConfig', 'object'),
  required('printLogs', 'array'),
]

export const META_RULES = texts('name', 'createdAt', 'updatedAt', 'appVersion')

export const LABEL_RULES = [
  ...numbers('width', 'height'),
  required('unit', 'string', ['mm']),
  ...numbers('cols', 'rows', 'gap'),
  optional('rowGap', 'number'),
  ...numbers('marginTop', 'marginLeft'),
  required('orientation', 'string', ['portrait', 'landscape']),
  required('safeMargin', 'number'),
]

export const SHEET_RULES = [
  required('name', 'string'),
  required('columns', 'array'),
  required('rows', 'array'),
  required('frozenHeader', 'boolean'),
  optional('frozenColumnCount', 'number'),
]

export const COLUMN_RULES = [
  ...texts('key', 'name'),
  required('width', 'number'),
  optional('isBlank', 'boolean'),
]

export const ROW_RULES = [
  required('id', 'string'),
  required('checked', 'boolean'),
  required('cells', 'array'),
]

export const TEMPLATE_RULES = [
  ...texts('id', 'name', 'createdAt', 'updatedAt'),
  optional('label', 'object'),
  required('elements', 'array'),
  optional('barcodeFormat', 'string', BARCODE_FORMATS),
  optional('autoCompleteBarcodeCheckDigit', 'boolean'),
  optional('passwordLock', 'object'),
  optional('libraryTemplate', 'string'),
]

export const PASSWORD_LOCK_RULES = [
  required('algorithm', 'string', ['scrypt']),
  ...texts('salt', 'hash'),
  ...numbers('cost', 'blockSize', 'parallelization', 'keyLength'),
]

export const PRINT_CONFIG_RULES = [
  required('qtyColumnKey', 'nullableString'),
  required('barcodeColumnKey', 'nullableString'),
  required('barcodeFormat', 'string', BARCODE_FORMATS),
  required('rangeMode', 'string', RANGE_MODES),
  ...numbers('rangeStart', 'rangeEnd'),
  required('multiplier', 'number', [1]),
]

export const PRINT_LOG_RULES = [
  ...texts('id', 'startedAt', 'finishedAt'),
  required('status', 'string', ['completed', 'stopped', 'failed']),
  ...texts('templateId', 'templateName', 'printerName', 'labelSize'),
  optional('templates', 'array'),
  optional('multiTemplateMode', 'string', ['row', 'template']),
  optional('submissionOrder', 'array'),
  required('rangeMode', 'string', RANGE_MODES),
  required('rowIds', 'array'),
  optional('rowSnapshots', 'array'),
  optional('rowQuantities', 'array'),
  ...numbers('plannedPieces', 'submittedPieces'),
  ...texts('qtyColumnKey', 'barcodeColumnKey'),
  required('reprintOf', 'nullableString'),
]

export const LOG_SNAPSHOT_RULES = texts('rowId', 'styleCode', 'sku')
export const LOG_TEMPLATE_RULES = texts('id', 'name')
export const LOG_SEGMENT_RULES = [...texts('rowId', 'templateId'), required('pieceCount', 'number')]
