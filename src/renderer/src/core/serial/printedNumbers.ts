import { isRecord, type JsonRecord } from '../document/jsonRecord'
import type { SerialSource } from '../document/records'
import { furthestPosition, isIndex, runsOf, type LabelPlace, type PiecePosition } from './rowOrigin'
import { KEPT_RANGES, type RunningNumber } from './runningNumbers'
import { serialValue } from './serialValue'

/** The first and the last place that a job uses: among its labels, and among its rows. */
export type UsedPlaces = Record<SerialSource['increment'], readonly [first: number, last: number]>

/** Numbers that are on labels. The same ones between other texts are others. */
export interface NumberRange {
  prefix: string
  suffix: string
  lowest: number
  highest: number
  /** How far apart they are. */
  step: number
}

/** What is out of a project's running numbers. */
export interface UsedNumbers {
  /** As often as the user had said where they begin. */
  series: number
  /** Where the next job of that series starts. */
  next: PiecePosition
  printed: NumberRange[]
}

/** What a job prints of a number, by the places of its rows. */
export function rangesOf(
  number: RunningNumber,
  placesOfRows: readonly (readonly UsedPlaces[])[],
): NumberRange[] {
  const places =
    number.rowIndexes?.flatMap((rowIndex) => placesOfRows[rowIndex] ?? []) ??
    joinNeighbours(placesOfRows.flat())
  return places.map((used) => numbersAt(number, used))
}

/** A reprint leaves out rows, whose numbers may not be on any label yet. */
function joinNeighbours(places: readonly UsedPlaces[]): UsedPlaces[] {
  const joined: UsedPlaces[] = []
  for (const used of places) {
    const last = joined.at(-1)
    if (last && last.piece[1] + 1 === used.piece[0]) joined[joined.length - 1] = join(last, used)
    else joined.push(used)
  }
  // Rather a number too many than one that is forgotten.
  return joined.length > KEPT_RANGES ? [joined.reduce(join)] : joined
}

function join(one: UsedPlaces, other: UsedPlaces): UsedPlaces {
  const ends = (wanted: keyof UsedPlaces) =>
    [
      Math.min(one[wanted][0], other[wanted][0]),
      Math.max(one[wanted][1], other[wanted][1]),
    ] as const
  return { piece: ends('piece'), row: ends('row') }
}

export function usedBy(labels: readonly LabelPlace[]): UsedPlaces[] {
  return runsOf(labels).map(({ pieceStart, pieceSpan, rowIndex }) => ({
    piece: [pieceStart, pieceStart + pieceSpan - 1],
    row: [rowIndex, rowIndex],
  }))
}

export function placeBehind(places: readonly UsedPlaces[]): PiecePosition {
  return places.reduce(
    (next, { piece, row }) =>
      furthestPosition(next, { pieceIndex: piece[1] + 1, rowIndex: row[1] + 1 }),
    { pieceIndex: 0, rowIndex: 0 },
  )
}

export function numbersAt(number: RunningNumber, places: UsedPlaces): NumberRange {
  const { start, step, increment, prefix, suffix } = number
  const ends = places[increment].map((place) => serialValue(start, step, place))
  const [lowest, highest] = [Math.min(...ends), Math.max(...ends)]
  return { prefix, suffix, lowest, highest, step: Math.abs(step) }
}

/** Ranges that a new one overlaps or goes on from become one with it. */
export function withRanges(
  printed: readonly NumberRange[],
  added: readonly NumberRange[],
): NumberRange[] {
  return added.reduce<NumberRange[]>(
    (ranges, range) => withRange(ranges, range).slice(-KEPT_RANGES),
    [...printed],
  )
}

function withRange(printed: readonly NumberRange[], added: NumberRange): NumberRange[] {
  const { lowest, highest, step } = added
  const reach = { ...added, lowest: lowest - step, highest: highest + step }
  const joined = [added, ...printed.filter((range) => overlap(range, reach))]
  return [...printed.filter((range) => !joined.includes(range)), { ...added, ...endsOf(joined) }]
}

/** Never back: a job may be told after a later one, and each number exists once. */
export function joinUsedNumbers(one: UsedNumbers, other: UsedNumbers): UsedNumbers {
  const printed = withRanges(one.printed, other.printed)
  if (one.series === other.series) {
    return { ...one, next: furthestPosition(one.next, other.next), printed }
  }
  return { ...(one.series > other.series ? one : other), printed }
}

/** Those of the job's numbers that are on labels already. */
export function repeatedNumbers(
  printed: readonly NumberRange[],
  number: RunningNumber,
  places: UsedPlaces,
): NumberRange | null {
  const wanted = numbersAt(number, places)
  const repeated = printed.filter((range) => overlap(range, wanted))
  if (repeated.length === 0) return null
  const { lowest, highest } = endsOf(repeated)
  return {
    ...wanted,
    lowest: Math.max(wanted.lowest, lowest),
    highest: Math.min(wanted.highest, highest),
  }
}

/** From a place on, where a job can start without meeting a printed number at once. */
export function placeBehindPrinted(
  printed: readonly NumberRange[],
  numbers: readonly RunningNumber[],
  { pieceIndex, rowIndex }: PiecePosition,
): PiecePosition {
  const of = (wanted: SerialSource['increment']) =>
    numbers.filter(({ increment }) => increment === wanted)
  return {
    pieceIndex: freePlace(printed, of('piece'), pieceIndex),
    rowIndex: freePlace(printed, of('row'), rowIndex),
  }
}

function freePlace(
  printed: readonly NumberRange[],
  numbers: readonly RunningNumber[],
  from: number,
): number {
  let place = from
  while (isIndex(place)) {
    const here: UsedPlaces = { piece: [place, place], row: [place, place] }
    const later = numbers.flatMap((number) => {
      const range = printed.find((candidate) => overlap(candidate, numbersAt(number, here)))
      const end = number.step > 0 ? range?.highest : range?.lowest
      return end === undefined ? [] : Math.max(place + 1, placeOfNumber(number, end))
    })
    if (later.length === 0) return place
    place = Math.max(...later)
  }
  return from
}

/** The first place whose number is as far as this one. */
export function placeOfNumber(
  { start, step }: Pick<RunningNumber, 'start' | 'step'>,
  value: number,
): number {
  // A tenth has no exact binary form: three of them may be a little more than 0.3.
  return Math.max(0, Math.ceil((value - start) / step - 1e-9))
}

/** One damaged entry does not make the others forgotten. */
export function readNumberRanges(value: unknown): NumberRange[] {
  return Array.isArray(value) ? value.filter(isNumberRange) : []
}

function isNumberRange(value: unknown): value is NumberRange {
  return (
    isRecord(value) &&
    hasAffixes(value) &&
    [value.lowest, value.highest, value.step].every(Number.isFinite)
  )
}

function hasAffixes({ prefix, suffix }: JsonRecord): boolean {
  return typeof prefix === 'string' && typeof suffix === 'string'
}

function endsOf(ranges: readonly NumberRange[]) {
  return {
    lowest: Math.min(...ranges.map(({ lowest }) => lowest)),
    highest: Math.max(...ranges.map(({ highest }) => highest)),
  }
}

function overlap(one: NumberRange, other: NumberRange): boolean {
  const isSameText = one.prefix === other.prefix && one.suffix === other.suffix
  return isSameText && one.lowest <= other.highest && other.lowest <= one.highest
}
