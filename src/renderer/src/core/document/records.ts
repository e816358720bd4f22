import { appConfig } from '@/config/appConfig'
import { designer } from '@/config/designTokens'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'

/**
 * The records of a project document. Every record may carry keys that this version does not
 * know: they survive a read and a write, in their place.
 */
export interface Project {
  version: string
  meta: ProjectMeta
  label: LabelLayout
  sheet: SheetData
  templates: Template[]
  activeTemplateId: string
  printConfig: PrintConfig
  /** Oldest first. */
  printLogs: PrintLog[]
  sharedLink?: unknown
  cloud?: unknown
  receivedSharedDesktop?: true
  productData?: unknown
  /** The supplier and the data version of the last automatic update. */
  productAutoSync?: unknown
}

export interface ProjectMeta {
  name: string
  createdAt: string
  updatedAt: string
  appVersion: string
}

/** Lengths in millimetres. */
export interface LabelLayout {
  width: number
  height: number
  unit: 'mm'
  cols: number
  rows: number
  gap: number
  marginTop: number
  marginLeft: number
  orientation: 'portrait' | 'landscape'
  safeMargin: number
  rowGap: number
}

export interface Template {
  id: string
  name: string
  createdAt: string
  updatedAt: string
  /** The project's label holds for a template without its own; a file that was read always has one. */
  label?: LabelLayout
  /** Absent counts as true. */
  autoCompleteBarcodeCheckDigit?: boolean
  elements: LabelElement[]
  barcodeFormat?: BarcodeFormat
  passwordLock?: TemplatePasswordLock
  libraryTemplate?: string
}

export interface TemplatePasswordLock {
  algorithm: 'scrypt'
  salt: string
  hash: string
  cost: number
  blockSize: number
  parallelization: number
  keyLength: number
}

/** Position and size in millimetres. Files may hold elements of kinds unknown here: they are kept. */
export interface LabelElement {
  id: string
  type: ElementType
  name: string
  x: number
  y: number
  width: number
  height: number
  rotation: 0
  zIndex: number
  locked: false
  visible: true
  required?: boolean
  source: ElementSource
  text?: TextStyle
  barcode?: BarcodeStyle
  shape?: ShapeStyle
  qrcode?: QrcodeStyle
  image?: ElementImage
}

export interface ElementImage {
  dataUrl?: string
  assetSha256?: string
}

export interface SourceAffixes {
  prefix: string
  suffix: string
  emptyBehavior: 'hide' | 'blank' | 'placeholder'
}

/** A sheet column by key and by header name. */
export interface ColumnRef {
  columnKey: string
  columnName: string
}

export type StaticSource = SourceAffixes & { mode: 'static'; value: string }
export type ColumnSource = SourceAffixes & ColumnRef & { mode: 'column' }
export type SerialSource = SourceAffixes &
  ColumnRef & {
    mode: 'serial'
    start: number
    step: number
    padLength: number
    increment: 'piece' | 'row'
  }
type DateSource = SourceAffixes & ColumnRef & { mode: 'date'; format: string; offsetDays: number }
type BatchSource = SourceAffixes & ColumnRef & { mode: 'batch'; value: string }
export type ConcatSource = SourceAffixes & ColumnRef & { mode: 'concat'; parts: ConcatPart[] }
export type LookupSource = SourceAffixes &
  ColumnRef & {
    mode: 'lookup'
    mapping: Record<string, string>
    fallback: 'original' | 'blank' | 'mark'
  }
export type PriceSource = SourceAffixes &
  ColumnRef & { mode: 'price'; decimals: number; thousandsSeparator: boolean }

export type VariableSource =
  SerialSource | DateSource | BatchSource | ConcatSource | LookupSource | PriceSource
export type ElementSource = StaticSource | ColumnSource | VariableSource

export type ConcatPart =
  | { kind: 'text'; value: string }
  | ({ kind: 'column' } & ColumnRef)
  | { kind: 'variable'; source: VariableSource }

/** Sizes and letter spacing in points. */
export interface TextStyle {
  fontFamily: string
  fontSize: number
  fontWeight: 'normal' | 'bold'
  lineHeight: number
  letterSpacing: number
  align: 'left' | 'center' | 'right' | 'justify'
  verticalAlign: 'top' | 'middle' | 'bottom'
  color: string
  overflow: 'shrink' | 'ellipsis'
  minFontSize: number
}

/** Module width in printer dots, heights and quiet zone in millimetres, text size in points. */
export interface BarcodeStyle {
  format: 'CODE128'
  /** New barcodes have none: they are Code 128. */
  symbology?: BarcodeSymbology
  moduleWidth: number
  barHeight: number
  showText: boolean
  textSize: number
  quietZone: number
  fit: BarcodeFit
  fontFamily: string
  fontWeight: 'normal' | 'bold'
}

/** "module" sizes the symbol by its module width, "stretch" lets the bars follow the box. */
export type BarcodeFit = 'module' | 'stretch'

export interface ShapeStyle {
  strokeWidth: number
  strokeStyle: 'solid' | 'dashed' | 'dotted'
  strokeColor: string
  fillColor: string | null
  radius: number
}

export interface QrcodeStyle {
  moduleWidth: number
  ecLevel: QrcodeEcLevel
  quietModules: number
}

export interface SheetData {
  name: string
  columns: SheetColumn[]
  rows: SheetRow[]
  frozenHeader: boolean
  frozenColumnCount?: number
  /** These three, and `table` of a row, older versions kept of each import. Nobody reads them. */
  importedTables?: unknown
  rowsKnownAgain?: unknown
  cutRows?: unknown
}

export interface SheetColumn {
  key: string
  name: string
  /** Screen pixels. */
  width: number
  isBlank: boolean
}

export interface SheetRow {
  id: string
  checked: boolean
  /** One text for each column, in column order. */
  cells: string[]
  table?: unknown
}

export interface PrintConfig {
  qtyColumnKey: string | null
  barcodeColumnKey: string | null
  barcodeFormat: BarcodeFormat
  rangeMode: RangeMode
  /** Sheet row numbers: the first data row is 2. */
  rangeStart: number
  rangeEnd: number
  multiplier: number
  /** Where the next job's numbers start; read with `readSerialContinuation`. */
  serialContinuation?: unknown
  /** Only while reprinting; read with `readSerialReplay`. */
  serialReplay?: unknown
}

export type RangeMode = 'checked' | 'all' | 'rows'

/** What the report of a print job and its record say alike. */
export interface PrintedJob {
  startedAt: string
  finishedAt: string
  status: 'completed' | 'stopped' | 'failed'
  templateId: string
  templateName: string
  printerName: string
  labelSize: string
  templates?: TemplateSnapshot[]
  multiTemplateMode?: MultiTemplateMode
  submissionOrder?: SubmissionSegment[]
  rangeMode: RangeMode
  rowSnapshots?: PrintRowSnapshot[]
  plannedPieces: number
  /** The pieces that the spooler has accepted. */
  submittedPieces: number
  qtyColumnKey: string
  barcodeColumnKey: string
  reprintOf: string | null
  /** Read with `readLogSerial`, that of a job with `readJobSerial`. */
  serial?: unknown
}

/** The record of one print job. The document checks these fields; others pass unchecked. */
export interface PrintLog extends PrintedJob {
  id: string
  rowIds: string[]
  rowQuantities?: number[]
  /** Kept until somebody has read of them. Read with `doubtfulPiecesOf`. */
  doubtfulPieces?: unknown
  scanCheck?: unknown
  /** A reprint's labels that had not been out before. Read with `newPiecesOf`. */
  newPieces?: unknown
}

export interface TemplateSnapshot {
  id: string
  name: string
}

/** "row": each row with all templates in turn. "template": all rows with one, then the next. */
export type MultiTemplateMode = 'row' | 'template'

/** One row printed with one template. */
export interface SubmissionSegment {
  rowId: string
  templateId: string
  pieceCount: number
}

/** What a record tells of a printed row when the sheet has it no longer. */
export interface PrintRowSnapshot {
  rowId: string
  styleCode: string
  sku: string
  /** As the user saw it. */
  rowNumber?: number
  barcodeValue?: string
}

/** A project file that points to a shared template, or that was marked to stay local. */
export type SharedLink =
  | {
      version: 1
      teamId: string
      distributionId: string
      linkedAt: string
      accountKey?: string
    }
  | { version: 1; keepLocal: true }

/** A team or distribution id. */
export const SHARED_ID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

/**
 * Raised, with a step in `migrate.ts`, when an older program would print a new file wrongly: that
 * program then says so. It keeps the fields and the kinds of elements that it does not know, so a
 * field that may be missing needs its default only.
 */
export const CURRENT_VERSION = '1.1'
export const UNKNOWN_TIME = '1970-01-01T00:00:00.000Z'

/** The element kinds, with the name a new element of the kind gets. */
export const ELEMENT_NAMES = scene.designer.elementNames
export type ElementType = keyof typeof ELEMENT_NAMES

/**
 * Allowed only on text and field elements. Files name the modes of their sources: none is renamed or
 * taken out. A program refuses a file with one that it does not know, so a new one shuts out the
 * programs that are installed.
 */
export const VARIABLE_SOURCE_MODES = [
  'serial',
  'date',
  'batch',
  'concat',
  'lookup',
  'price',
] as const
export type VariableSourceMode = (typeof VARIABLE_SOURCE_MODES)[number]

export const SOURCE_MODES = ['static', 'column', ...VARIABLE_SOURCE_MODES] as const
export type SourceMode = (typeof SOURCE_MODES)[number]

/** Bars or squares. Which bars, `BARCODE_SYMBOLOGIES` says. */
export const BARCODE_FORMATS = ['CODE128', 'QRCODE'] as const
export type BarcodeFormat = (typeof BARCODE_FORMATS)[number]

/**
 * Files name these too: none is renamed or taken out, and an installed program calls a file with a
 * new one damaged.
 */
export const BARCODE_SYMBOLOGIES = [
  'code128',
  'ean13',
  'upca',
  'code39',
  'itf14',
  'datamatrix',
  'gs1128',
] as const
export type BarcodeSymbology = (typeof BARCODE_SYMBOLOGIES)[number]

export const QRCODE_EC_LEVELS = ['L', 'M', 'Q', 'H'] as const
export type QrcodeEcLevel = (typeof QRCODE_EC_LEVELS)[number]

/**
 * The order of the fields is the order in which a read adds missing ones: it is part of the file.
 * So is what a file without a size means, whatever size new projects get.
 */
export const LABEL_DEFAULTS: Readonly<Omit<LabelLayout, 'rowGap'>> = {
  width: 45,
  height: 100,
  unit: 'mm',
  cols: 1,
  rows: 1,
  gap: appConfig.labelLayout.gap.defaultMm,
  marginTop: 0,
  marginLeft: 0,
  orientation: 'portrait',
  safeMargin: printRules.defaultSafeMarginMm,
}

export const TEXT_DEFAULTS: Readonly<TextStyle> = {
  fontFamily: designer.text.fontFamily,
  fontSize: designer.text.fontSizePt,
  fontWeight: 'normal',
  lineHeight: designer.text.lineHeight,
  letterSpacing: designer.text.letterSpacingPt,
  align: 'left',
  verticalAlign: 'top',
  color: printRules.printColor,
  overflow: 'shrink',
  minFontSize: designer.text.minFontSizePt,
}

export const BARCODE_DEFAULTS: Readonly<BarcodeStyle> = {
  format: 'CODE128',
  symbology: 'code128',
  moduleWidth: printRules.defaultModuleWidth,
  barHeight: designer.barcode.barHeightMm,
  showText: true,
  textSize: designer.barcode.textSizePt,
  quietZone: printRules.defaultQuietZoneMm,
  fit: 'module',
  fontFamily: designer.barcode.fontFamily,
  fontWeight: 'normal',
}

export const SHAPE_DEFAULTS: Readonly<ShapeStyle> = {
  strokeWidth: designer.shape.strokeWidthMm,
  strokeStyle: 'solid',
  strokeColor: printRules.printColor,
  fillColor: null,
  radius: designer.shape.radiusMm,
}

export const QRCODE_DEFAULTS: Readonly<QrcodeStyle> = {
  moduleWidth: printRules.qrcode.defaultModuleWidth,
  ecLevel: printRules.qrcode.defaultEcLevel,
  quietModules: printRules.qrcode.defaultQuietModules,
}
