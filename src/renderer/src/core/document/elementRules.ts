/*
 * Holds the rule tables for the elements of a label, from their common fields down to styles,
 * sources and the parts of concatenations. Two tables are keyed by a value in the data:
 * RULES_OF_MODE by the mode of a source and RULES_OF_PART_KIND by the kind of a part. Each adds to
 * the rules that all sources or all parts share. Their keys are tied to the record types, so a new
 * mode or part kind does not compile until it has its rules.
 */
import { printRules } from '@/config/printRules'
import { NUMBER, oneOf, optional, required, TEXT, type Rules, type RulesOf } from './fieldRules'
import {
  BARCODE_SYMBOLOGIES,
  ELEMENT_NAMES,
  SOURCE_MODES,
  type BarcodeStyle,
  type ColumnRef,
  type ConcatPart,
  type ElementSource,
  type LabelElement,
  type ShapeStyle,
  type SourceAffixes,
  type SourceMode,
  type TextStyle,
} from './records'

const FONT_WEIGHTS = ['normal', 'bold']

/**
 * rotation, locked and visible each allow a single value, so a rotation of 90 is reported as a
 * fault. The style records are optional because they depend on the type; this table does not say
 * which type needs which.
 */
export const ELEMENT_RULES: RulesOf<LabelElement> = {
  id: TEXT,
  type: oneOf(Object.keys(ELEMENT_NAMES)),
  name: TEXT,
  x: NUMBER,
  y: NUMBER,
  width: NUMBER,
  height: NUMBER,
  rotation: required('number', [0]),
  zIndex: NUMBER,
  locked: required('boolean', [false]),
  visible: required('boolean', [true]),
  required: optional('boolean'),
  source: required('object'),
  text: optional('object'),
  barcode: optional('object'),
  shape: optional('object'),
  qrcode: optional('object'),
  image: optional('object'),
}

export const TEXT_RULES: RulesOf<TextStyle> = {
  fontFamily: TEXT,
  fontSize: NUMBER,
  fontWeight: oneOf(FONT_WEIGHTS),
  lineHeight: NUMBER,
  letterSpacing: NUMBER,
  align: oneOf(['left', 'center', 'right', 'justify']),
  verticalAlign: oneOf(['top', 'middle', 'bottom']),
  color: oneOf([printRules.printColor]),
  overflow: oneOf(['shrink', 'ellipsis']),
  minFontSize: NUMBER,
}

export const BARCODE_RULES: RulesOf<BarcodeStyle> = {
  format: oneOf(['CODE128']),
  moduleWidth: NUMBER,
  barHeight: NUMBER,
  showText: required('boolean'),
  textSize: NUMBER,
  quietZone: NUMBER,
  symbology: optional('string', BARCODE_SYMBOLOGIES),
  fit: optional('string', ['stretch', 'module']),
  fontFamily: optional('string'),
  fontWeight: optional('string', FONT_WEIGHTS),
}

/**
 * For fillColor, null has to stand in the list of values as well as in the kind, because
 * checkObject applies both checks.
 */
export const SHAPE_RULES: RulesOf<ShapeStyle> = {
  strokeWidth: NUMBER,
  strokeStyle: oneOf(['solid', 'dashed', 'dotted']),
  strokeColor: oneOf([printRules.printColor]),
  fillColor: required('nullableString', [null, printRules.printColor]),
  radius: NUMBER,
}

export const SOURCE_RULES: RulesOf<SourceAffixes & { mode: SourceMode }> = {
  mode: oneOf(SOURCE_MODES),
  prefix: TEXT,
  suffix: TEXT,
  emptyBehavior: oneOf(['hide', 'blank', 'placeholder']),
}

const COLUMN_REF_RULES: RulesOf<ColumnRef> = { columnKey: TEXT, columnName: TEXT }

/** The rules for the fields that a mode has beside those of every source. */
type RulesOfMode<Mode extends SourceMode> = RulesOf<
  Omit<Extract<ElementSource, { mode: Mode }>, keyof SourceAffixes | 'mode'>
>

/**
 * The place of the spread decides the order of the messages: serial names its own fields before
 * the column, lookup and price name the column first.
 */
export const RULES_OF_MODE: { readonly [Mode in SourceMode]: RulesOfMode<Mode> } = {
  static: { value: TEXT },
  column: COLUMN_REF_RULES,
  serial: {
    start: NUMBER,
    step: NUMBER,
    padLength: NUMBER,
    increment: oneOf(['piece', 'row']),
    ...COLUMN_REF_RULES,
  },
  date: { format: TEXT, offsetDays: NUMBER, ...COLUMN_REF_RULES },
  batch: { value: TEXT, ...COLUMN_REF_RULES },
  concat: { parts: required('array'), ...COLUMN_REF_RULES },
  lookup: {
    ...COLUMN_REF_RULES,
    mapping: required('object'),
    fallback: oneOf(['original', 'blank', 'mark']),
  },
  price: { ...COLUMN_REF_RULES, decimals: NUMBER, thousandsSeparator: required('boolean') },
}

type PartKind = ConcatPart['kind']

const PART_KINDS: {
  readonly [Kind in PartKind]: RulesOf<Omit<Extract<ConcatPart, { kind: Kind }>, 'kind'>>
} = {
  text: { value: TEXT },
  column: COLUMN_REF_RULES,
  variable: { source: required('object') },
}

export const PART_RULES: RulesOf<Pick<ConcatPart, 'kind'>> = {
  kind: oneOf(Object.keys(PART_KINDS)),
}

/**
 * A map, unlike a plain object, finds nothing for a kind such as "constructor", and it can be
 * asked with an unchecked value.
 */
export const RULES_OF_PART_KIND: ReadonlyMap<unknown, Rules> = new Map(Object.entries(PART_KINDS))
