import { printRules } from '@/config/printRules'
import type { TextStyle } from '../document/records'
import { isBlank } from './hiddenEnds'

/** Box in millimetres, sizes and spacing in points. */
export interface FitTextInput {
  readonly text: string
  readonly boxWidth: number
  readonly boxHeight: number
  readonly fontSize: number
  readonly minFontSize: number
  /** A multiple of the font size. */
  readonly lineHeight: number
  readonly letterSpacing: number
  readonly overflow: TextStyle['overflow']
  readonly measureWidth: MeasureWidth
}

/** The millimetres of a text on one line, without letter spacing. */
export type MeasureWidth = (text: string, fontSizePt: number) => number

export interface FitTextResult {
  readonly text: string
  readonly fontSize: number
  readonly truncated: boolean
  readonly shrunk: boolean
  readonly fits: boolean
}

const ELLIPSIS = '…'
const FONT_SIZE_STEP_PT = 0.5
const MM_PER_PT = 25.4 / 72
/** A tenth of the narrowest character: what reaches further on a line need not be measured. */
const NARROWEST_MM = 0.03

/** Shrinks the text as far as its style allows. What still does not fit is cut short. */
export function fitText(input: FitTextInput): FitTextResult {
  const { text, boxWidth, boxHeight, fontSize, overflow } = input
  const unchanged = { text, fontSize, truncated: false, shrunk: false, fits: true }
  if (text === '') return unchanged
  if (boxWidth <= 0 || boxHeight <= 0) return { ...unchanged, text: '', fits: false }
  const lines = shownLines(text).map((line) => line.slice(0, boxWidth / NARROWEST_MM))
  if (fitsInBox(lines, fontSize, input)) return unchanged

  const minimum = Math.max(input.minFontSize, printRules.minFontSizePt)
  const smallest = overflow === 'ellipsis' ? fontSize : Math.min(fontSize, minimum)
  if (smallest < fontSize && fitsInBox(lines, smallest, input)) {
    return { ...unchanged, fontSize: largestFittingSize(lines, input, smallest), shrunk: true }
  }
  return truncateWithEllipsis(lines, input, smallest)
}

/** The lines of a text of which nothing is left, where it has several. Blank ones are no loss. */
export function lostLines(text: string, fitted: FitTextResult): string[] {
  const lines = shownLines(text)
  if (!fitted.truncated || lines.length === 1) return []
  const left = fitted.text.split('\n')
  return lines.filter((line, index) => (left[index] ?? ELLIPSIS) === ELLIPSIS && !isBlank(line))
}

/** As the label shows them: a break at the very end begins no further one. */
function shownLines(text: string): string[] {
  const lines = text.split(/\r\n|\r|\n/)
  if (lines.length > 1 && lines.at(-1) === '') lines.pop()
  return lines
}

/** Whole steps below the wanted size, found by halving: a file may ask for any size at all. */
function largestFittingSize(
  lines: readonly string[],
  input: FitTextInput,
  smallest: number,
): number {
  let fitting = smallest
  let tooLarge = input.fontSize
  for (;;) {
    const steps = Math.ceil((tooLarge - fitting) / 2 / FONT_SIZE_STEP_PT)
    const size = tooLarge - steps * FONT_SIZE_STEP_PT
    if (size <= fitting || size >= tooLarge) return fitting
    if (fitsInBox(lines, size, input)) fitting = size
    else tooLarge = size
  }
}

/** Keeps the lines before the first that does not fit, and of that one what fits. */
function truncateWithEllipsis(
  lines: readonly string[],
  input: FitTextInput,
  fontSize: number,
): FitTextResult {
  const cut = { fontSize, truncated: true, shrunk: fontSize !== input.fontSize }
  const room = Math.floor(input.boxHeight / lineHeightMm(fontSize, input))
  const fitsAcross = (line: string) => fitsInBox([line], fontSize, input)
  if (!fitsAcross(ELLIPSIS)) return { ...cut, text: ELLIPSIS, fits: false }
  const whole = lines.slice(0, room - 1)
  const tooWide = whole.findIndex((line) => !fitsAcross(line))
  const last = tooWide === -1 ? whole.length : tooWide
  const text = [...lines.slice(0, last), cutLine(lines[last] ?? '', fitsAcross)].join('\n')
  return { ...cut, text, fits: true }
}

/** Keeps as many characters as fit; an emoji is one of them and never cut in half. */
function cutLine(line: string, fitsAcross: (line: string) => boolean): string {
  const characters = Array.from(line)
  const beginning = (count: number) => characters.slice(0, count).join('') + ELLIPSIS
  let fitting = 0
  let tooLong = characters.length + 1
  // Measuring is slow: one character less at a time would take seconds for a long text.
  while (tooLong - fitting > 1) {
    const count = Math.floor((fitting + tooLong) / 2)
    if (fitsAcross(beginning(count))) fitting = count
    else tooLong = count
  }
  return beginning(fitting)
}

function fitsInBox(lines: readonly string[], fontSize: number, input: FitTextInput): boolean {
  const { boxWidth, boxHeight, letterSpacing, measureWidth } = input
  return (
    lines.length * lineHeightMm(fontSize, input) <= boxHeight &&
    lines.every((line) => {
      const gaps = Math.max(0, Array.from(line).length - 1)
      return measureWidth(line, fontSize) + gaps * letterSpacing * MM_PER_PT <= boxWidth
    })
  )
}

function lineHeightMm(fontSize: number, { lineHeight }: FitTextInput): number {
  return fontSize * MM_PER_PT * lineHeight
}
