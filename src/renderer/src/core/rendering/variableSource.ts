import { findColumnBinding } from '../document/columnBinding'
import type {
  ColumnRef,
  ConcatPart,
  ElementSource,
  LookupSource,
  PriceSource,
  SheetColumn,
} from '../document/records'
import { MAX_SOURCE_DEPTH } from '../document/sourceModes'
import { serialValue } from '../serial/serialValue'
import type { StoredRow } from '../sheet/data/storedRow'
import { joinAffixes, withNumber } from './currencySign'
import { formatDecimal } from './decimalText'
import { withoutHiddenEnds } from './hiddenEnds'
import { padSerial } from './serialText'
import { SettingError } from './settingError'
import { formatSourceDate } from './sourceDate'

/** What a source is evaluated against: one printed piece. */
export interface VariableContext {
  readonly row: Pick<StoredRow, 'cells'>
  readonly columns: readonly SheetColumn[]
  /** Places in the serial numbering of the job, from 0. */
  readonly pieceIndex: number
  readonly rowIndex: number
  /** "YYYY-MM-DD", or a moment that counts as its local day. */
  readonly today: string | Date
  /** Absent when the job has none; an empty one counts. */
  readonly batchText?: string
  /** Where a tab or blank at the end of a cell must not be printed, not even between joined cells. */
  readonly hidesCellEnds?: boolean
}

export interface SourceValue extends Reading {
  /** With prefix and suffix, which an empty content drops. */
  readonly value: string
}

interface Reading {
  readonly raw: string
  /** A lookup found nothing and marks such values. */
  readonly marked: boolean
  readonly bindingNotices: readonly BindingNotice[]
}

/** A column that was found only by its key, or not at all. */
export interface BindingNotice extends ColumnRef {
  readonly status: 'byKey' | 'lost'
}

export function evaluateVariableSource(
  source: ElementSource,
  context: VariableContext,
): SourceValue {
  return evaluateSource(source, context, 0)
}

function evaluateSource(
  source: ElementSource,
  context: VariableContext,
  depth: number,
): SourceValue {
  if (depth > MAX_SOURCE_DEPTH) throw new SettingError(`变量嵌套不能超过 ${MAX_SOURCE_DEPTH} 层`)
  const reading = readSource(source, context, depth)
  return { ...reading, value: withAffixes(source, reading.raw) }
}

/** An empty content shows neither prefix nor suffix. */
function withAffixes({ prefix, suffix }: ElementSource, raw: string): string {
  return raw === '' ? '' : joinAffixes(prefix, raw, suffix)
}

function readSource(source: ElementSource, context: VariableContext, depth: number): Reading {
  switch (source.mode) {
    case 'static':
      return textReading(source.value)
    case 'column':
      return readCell(source, context)
    case 'serial': {
      const index = source.increment === 'row' ? context.rowIndex : context.pieceIndex
      const value = serialValue(source.start, source.step, index)
      return textReading(padSerial(value, source.padLength))
    }
    case 'date':
      return textReading(formatSourceDate(context.today, source.offsetDays, source.format))
    case 'batch':
      return textReading(context.batchText ?? source.value)
    case 'concat':
      return joinReadings(source.parts.map((part) => evaluatePart(part, context, depth)))
    case 'lookup':
      return lookUp(source, resolveColumn(source, context))
    case 'price':
      return formatPrice(source, resolveColumn(source, context))
  }
}

function evaluatePart(part: ConcatPart, context: VariableContext, depth: number): Reading {
  switch (part.kind) {
    case 'text':
      return textReading(part.value)
    case 'column':
      return readCell(part, context)
    case 'variable': {
      const { value, marked, bindingNotices } = evaluateSource(part.source, context, depth + 1)
      return { raw: value, marked, bindingNotices }
    }
  }
}

function readCell(binding: ColumnRef, context: VariableContext): Reading {
  const cell = resolveColumn(binding, context)
  return context.hidesCellEnds ? { ...cell, raw: withoutHiddenEnds(cell.raw) } : cell
}

function resolveColumn(binding: ColumnRef, { columns, row }: VariableContext): Reading {
  const { index, status } = findColumnBinding(columns, binding)
  const reading = textReading(row.cells[index] ?? '')
  if (status !== 'byKey' && status !== 'lost') return reading
  const { columnKey, columnName } = binding
  return { ...reading, bindingNotices: [{ status, columnKey, columnName }] }
}

/** A cell such as "constructor" names nothing that the mapping itself does not hold. */
function lookUp({ mapping, fallback }: LookupSource, cell: Reading): Reading {
  if (Object.hasOwn(mapping, cell.raw)) return { ...cell, raw: mapping[cell.raw] ?? '' }
  if (fallback === 'blank') return { ...cell, raw: '' }
  return { ...cell, marked: fallback === 'mark' }
}

/** What is no price stays as the sheet has it. */
function formatPrice({ decimals, thousandsSeparator }: PriceSource, cell: Reading): Reading {
  const format = (number: string) => formatDecimal(number, decimals, thousandsSeparator)
  return { ...cell, raw: withNumber(cell.raw, format) }
}

function joinReadings(readings: readonly Reading[]): Reading {
  return {
    raw: readings.map(({ raw }) => raw).join(''),
    marked: readings.some(({ marked }) => marked),
    bindingNotices: readings.flatMap(({ bindingNotices }) => bindingNotices),
  }
}

function textReading(raw: string): Reading {
  return { raw, marked: false, bindingNotices: [] }
}
