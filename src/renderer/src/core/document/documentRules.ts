/*
 * Holds the tables that say which kind, and sometimes which values, the fields of a stored project
 * may have. checkObject walks a table in its written order and appends a message for each fault,
 * so moving a field also moves its message. Each table covers one level: for a field of kind
 * object or array it says nothing about the contents. The RulesOf types make the compiler demand
 * an entry for each field of a record, so a new field needs at least UNCHECKED here.
 */
import { NUMBER, optional, oneOf, required, TEXT, UNCHECKED, type RulesOf } from './fieldRules'
import {
  BARCODE_FORMATS,
  type LabelLayout,
  type PrintConfig,
  type PrintLog,
  type PrintRowSnapshot,
  type Project,
  type ProjectMeta,
  type SheetColumn,
  type SheetData,
  type SheetRow,
  type SubmissionSegment,
  type Template,
  type TemplatePasswordLock,
  type TemplateSnapshot,
} from './records'

/**
 * One rule for both the print settings and the print logs keeps the modes that they accept alike.
 */
const RANGE_MODE = oneOf(['checked', 'all', 'rows'])

/**
 * Optional excuses only undefined: templates may be absent, but null there is reported as not
 * being an array.
 */
export const PROJECT_RULES: RulesOf<Project> = {
  version: optional('string'),
  meta: required('object'),
  label: required('object'),
  templates: optional('array'),
  activeTemplateId: TEXT,
  sheet: optional('object'),
  printConfig: required('object'),
  printLogs: required('array'),
  sharedLink: UNCHECKED,
  cloud: UNCHECKED,
  receivedSharedDesktop: UNCHECKED,
  productData: UNCHECKED,
  productAutoSync: UNCHECKED,
}

export const META_RULES: RulesOf<ProjectMeta> = {
  name: TEXT,
  createdAt: TEXT,
  updatedAt: TEXT,
  appVersion: TEXT,
}

/**
 * NUMBER asks for a finite value and sets no range, so NaN is refused while a negative margin
 * passes.
 */
export const LABEL_RULES: RulesOf<LabelLayout> = {
  width: NUMBER,
  height: NUMBER,
  unit: oneOf(['mm']),
  cols: NUMBER,
  rows: NUMBER,
  gap: NUMBER,
  rowGap: optional('number'),
  marginTop: NUMBER,
  marginLeft: NUMBER,
  orientation: oneOf(['portrait', 'landscape']),
  safeMargin: NUMBER,
}

export const SHEET_RULES: RulesOf<SheetData> = {
  name: TEXT,
  columns: required('array'),
  rows: required('array'),
  frozenHeader: required('boolean'),
  frozenColumnCount: optional('number'),
  importedTables: UNCHECKED,
  rowsKnownAgain: UNCHECKED,
  cutRows: UNCHECKED,
}

export const COLUMN_RULES: RulesOf<SheetColumn> = {
  key: TEXT,
  name: TEXT,
  width: NUMBER,
  isBlank: optional('boolean'),
}

export const ROW_RULES: RulesOf<SheetRow> = {
  id: TEXT,
  checked: required('boolean'),
  cells: required('array'),
  table: UNCHECKED,
}

export const TEMPLATE_RULES: RulesOf<Template> = {
  id: TEXT,
  name: TEXT,
  createdAt: TEXT,
  updatedAt: TEXT,
  label: optional('object'),
  elements: required('array'),
  barcodeFormat: optional('string', BARCODE_FORMATS),
  autoCompleteBarcodeCheckDigit: optional('boolean'),
  passwordLock: optional('object'),
  libraryTemplate: optional('string'),
}

export const PASSWORD_LOCK_RULES: RulesOf<TemplatePasswordLock> = {
  algorithm: oneOf(['scrypt']),
  salt: TEXT,
  hash: TEXT,
  cost: NUMBER,
  blockSize: NUMBER,
  parallelization: NUMBER,
  keyLength: NUMBER,
}

/**
 * The two column keys may be null but not absent. The multiplier has 1 as its single value, so a 2
 * is reported, and the default from appConfig has to be 1 to pass.
 */
export const PRINT_CONFIG_RULES: RulesOf<PrintConfig> = {
  qtyColumnKey: required('nullableString'),
  barcodeColumnKey: required('nullableString'),
  barcodeFormat: oneOf(BARCODE_FORMATS),
  rangeMode: RANGE_MODE,
  rangeStart: NUMBER,
  rangeEnd: NUMBER,
  multiplier: required('number', [1]),
  serialContinuation: UNCHECKED,
  serialReplay: UNCHECKED,
}

/**
 * Unlike in the print settings, the column keys are plain text here: null is refused and an empty
 * string passes. reprintOf must be present even when it is null.
 */
export const PRINT_LOG_RULES: RulesOf<PrintLog> = {
  id: TEXT,
  startedAt: TEXT,
  finishedAt: TEXT,
  status: oneOf(['completed', 'stopped', 'failed']),
  templateId: TEXT,
  templateName: TEXT,
  printerName: TEXT,
  labelSize: TEXT,
  templates: optional('array'),
  multiTemplateMode: optional('string', ['row', 'template']),
  submissionOrder: optional('array'),
  rangeMode: RANGE_MODE,
  rowIds: required('array'),
  rowSnapshots: optional('array'),
  rowQuantities: optional('array'),
  plannedPieces: NUMBER,
  submittedPieces: NUMBER,
  doubtfulPieces: UNCHECKED,
  qtyColumnKey: TEXT,
  barcodeColumnKey: TEXT,
  reprintOf: required('nullableString'),
  serial: UNCHECKED,
  scanCheck: UNCHECKED,
  newPieces: UNCHECKED,
}

export const LOG_SNAPSHOT_RULES: RulesOf<PrintRowSnapshot> = {
  rowId: TEXT,
  styleCode: TEXT,
  sku: TEXT,
  rowNumber: UNCHECKED,
  barcodeValue: UNCHECKED,
}

export const LOG_TEMPLATE_RULES: RulesOf<TemplateSnapshot> = { id: TEXT, name: TEXT }

export const LOG_SEGMENT_RULES: RulesOf<SubmissionSegment> = {
  rowId: TEXT,
  templateId: TEXT,
  pieceCount: NUMBER,
}
