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

/**
 * One part as a scanner passes it on. The first two digits of an identifier tell whether its part
 * has a fixed length; every other part runs up to a group separator.
 */
const SCANNED_PART = new RegExp(
  [
    '00[0-9]{18}',
    '0[1-3][0-9]{14}',
    '1[1-9][0-9]{6}',
    '20[0-9]{2}',
    '3[1-6][0-9]{8}',
    '41[0-9]{14}',
    '(?:10|2[1-7]|3[079]|4[023]|7[0-2]|8[0-2]|9[0-9])[ -~]+',
  ].join('|'),
  'gy',
)

export const GROUP_SEPARATOR = '\u001D'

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

/** The symbol itself holds no parentheses, and most scanners add none. */
export function isScannedGs1128(scanned: string): boolean {
  const parts = scanned.split(GROUP_SEPARATOR).flatMap((run) => run.match(SCANNED_PART) ?? [])
  if (parts.join('') !== scanned.replaceAll(GROUP_SEPARATOR, '')) return false
  // Further digits of a longer identifier may count as data: no rule here tells them apart.
  return (
    validateGs1128(parts.map((part) => `(${part.slice(0, 2)})${part.slice(2)}`).join('')) === null
  )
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
