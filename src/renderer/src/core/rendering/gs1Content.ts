import { scene } from '@/config/scene'
import { calculateGs1CheckDigit } from './gs1CheckDigit'

interface Gs1Segment {
  /** The application identifier, without its parentheses. */
  readonly ai: string
  readonly data: string
}

/** Identifiers and data together. */
const GS1_MAX_DATA_CHARACTERS = 48

/** Digits of the numbers that end in a check digit: SSCC, GTIN and the GTIN of a content. */
const CHECKED_LENGTHS: ReadonlyMap<string, number> = new Map([
  ['00', 18],
  ['01', 14],
  ['02', 14],
])

const texts = scene.barcode.validation

/** Why the text cannot be printed as GS1-128, or null. */
export function validateGs1128(value: string): string | null {
  if (!value.startsWith('(')) return texts.gs1Start
  if (!/^[ -~]+$/.test(value) || value !== value.trim()) return texts.gs1Ascii
  const segments = parseGs1Segments(value)
  if (!segments) return texts.gs1Group
  const characters = segments.reduce((sum, { ai, data }) => sum + ai.length + data.length, 0)
  if (characters > GS1_MAX_DATA_CHARACTERS) return texts.gs1TooLong(GS1_MAX_DATA_CHARACTERS)
  return segments.map(checkSegment).find((reason) => reason !== null) ?? null
}

/** Parentheses only ever hold identifiers; null when the text is no such sequence. */
function parseGs1Segments(value: string): Gs1Segment[] | null {
  if (!/^(?:\([0-9]{2,4}\)[^()]+)+$/.test(value)) return null
  const groups = value.matchAll(/\(([0-9]+)\)([^()]+)/g)
  return Array.from(groups, ([, ai = '', data = '']) => ({ ai, data }))
}

function checkSegment({ ai, data }: Gs1Segment): string | null {
  const length = CHECKED_LENGTHS.get(ai)
  if (length === undefined) return null
  if (!/^[0-9]+$/.test(data) || data.length !== length) return texts.gs1FixedLength(ai, length)
  const expected = calculateGs1CheckDigit(data.slice(0, -1))
  return data.endsWith(expected) ? null : texts.gs1CheckDigit(ai, Number(expected))
}
