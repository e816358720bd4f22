import { columnsRead, findColumnBinding } from '../document/columnBinding'
import { isRecord } from '../document/jsonRecord'
import type {
  ConcatPart,
  ElementSource,
  LabelElement,
  SerialSource,
  SheetColumn,
} from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { SettingError } from '../rendering/settingError'
import { evaluateVariableSource, type VariableContext } from '../rendering/variableSource'
import type { JobSerial } from './jobSerial'
import { isIndex } from './rowOrigin'

/**
 * A running number by all that tells its labels from others. Its prefix and suffix are all that
 * stands around it: of a lot number that is joined of a date and a number, only the whole repeats.
 */
export interface RunningNumber extends Pick<
  SerialSource,
  'start' | 'step' | 'increment' | 'prefix' | 'suffix'
> {
  /** Where cells stand around it: the rows, by their places in the job, that have the same ones. */
  readonly rowIndexes?: readonly number[]
}

interface NumberedLabels {
  readonly elements: readonly LabelElement[]
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly { readonly cells: readonly string[] }[]
}

type Surroundings = Omit<VariableContext, 'pieceIndex' | 'rowIndex'>

/** More texts than a project remembers. */
export const KEPT_RANGES = 200

export function hasRunningNumber({ type, source }: LabelElement): boolean {
  return isKnownElement({ type }) && counts(source)
}

/** Whether labels of the same row may differ: by their numbers, or by the day of their job. */
export function variesByGarment({ source }: Pick<LabelElement, 'source'>): boolean {
  if (source.mode !== 'concat') return ['serial', 'date', 'batch'].includes(source.mode)
  return source.parts.some((part) => part.kind === 'variable' && variesByGarment(part))
}

/** One that stands still numbers nothing. */
function counts(source: ElementSource): boolean {
  if (source.mode !== 'concat') return source.mode === 'serial' && source.step !== 0
  return source.parts.some((part) => part.kind === 'variable' && counts(part.source))
}

export function runningNumbersOf(
  { elements, columns, rows }: NumberedLabels,
  { today, batchText }: Pick<JobSerial, 'today' | 'batchText'>,
): RunningNumber[] {
  const day = { columns, today, ...(batchText !== undefined && { batchText }) }
  return elements.filter(hasRunningNumber).flatMap(({ source }) => {
    const read = columnsRead(source).map((column) => findColumnBinding(columns, column).index)
    if (read.length === 0) return numbersIn(source, { ...day, row: { cells: [] } })
    return rowsAlike(rows, read).flatMap((rowIndexes) => {
      const row = rows[rowIndexes[0] ?? 0] ?? { cells: [] }
      return numbersIn(source, { ...day, row }).map((number) => ({ ...number, rowIndexes }))
    })
  })
}

/** Grouped by what they have in these columns. */
function rowsAlike(rows: NumberedLabels['rows'], columnIndexes: readonly number[]): number[][] {
  const groups = new Map<string, number[]>()
  rows.forEach(({ cells }, rowIndex) => {
    const key = columnIndexes.map((column) => cells[column]).join('\n')
    const group = groups.get(key)
    if (group) group.push(rowIndex)
    else groups.set(key, [rowIndex])
  })
  return [...groups.values()].slice(-KEPT_RANGES)
}

function numbersIn(source: ElementSource, around: Surroundings): RunningNumber[] {
  if (!counts(source)) return []
  if (source.mode === 'serial') {
    const { start, step, increment, prefix, suffix } = source
    return [{ start, step, increment, prefix, suffix }]
  }
  if (source.mode !== 'concat') return []
  const { parts } = source
  const textOf = (others: ConcatPart[]) =>
    textAround({ ...source, prefix: '', suffix: '', parts: others }, around)
  return parts.flatMap((part, index) => {
    if (part.kind !== 'variable') return []
    return numbersIn(part.source, around).map((number) => ({
      ...number,
      prefix: source.prefix + textOf(parts.slice(0, index)) + number.prefix,
      suffix: number.suffix + textOf(parts.slice(index + 1)) + source.suffix,
    }))
  })
}

/** Another running number among the parts counts along, and makes no other text. */
function textAround(source: ElementSource, around: Surroundings): string {
  try {
    return evaluateVariableSource(source, { ...around, pieceIndex: 0, rowIndex: 0 }).value
  } catch (error) {
    // No such label is printed: whoever draws it says why.
    if (error instanceof SettingError) return ''
    throw error
  }
}

export function readRunningNumbers(value: unknown): RunningNumber[] {
  return Array.isArray(value) ? value.filter(isRunningNumber) : []
}

function isRunningNumber(value: unknown): value is RunningNumber {
  if (!isRecord(value)) return false
  const { start, step, increment, prefix, suffix, rowIndexes = [] } = value
  return (
    [start, step].every(Number.isFinite) &&
    [prefix, suffix].every((text) => typeof text === 'string') &&
    (increment === 'piece' || increment === 'row') &&
    Array.isArray(rowIndexes) &&
    rowIndexes.every(isIndex)
  )
}
