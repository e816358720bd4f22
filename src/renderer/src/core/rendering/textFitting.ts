import { printRules } from '@/config/printRules'
import type { TextStyle } from '../document/records'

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

/**
 * Shrinks the text, judged as one line, as far as its style allows. What still does not fit is cut
 * short, unless it does fit in the lines that it has.
 */
export function fitText(input: FitTextInput): FitTextResult {
  const { text, boxWidth, boxHeight, fontSize, overflow } = input
  const unchanged = { text, fontSize, truncated: false, shrunk: false, fits: true }
  if (text === '') return unchanged
  if (boxWidth <= 0 || boxHeight <= 0) return { ...unchanged, text: '', fits: false }
  if (fitsInBox(text, fontSize, input)) return unchanged

  const minimum = Math.max(input.minFontSize, printRules.minFontSizePt)
  const smallest = overflow === 'ellipsis' ? fontSize : Math.min(fontSize, minimum)
  const shrunk = smallest < fontSize
  if (shrunk && fitsInBox(text, smallest, input)) {
    return { ...unchanged, fontSize: largestFittingSize(input, smallest), shrunk }
  }
  if (fitsLineByLine(input, smallest)) return { ...unchanged, fontSize: smallest, shrunk }
  return truncateWithEllipsis(input, smallest)
}

/** Whole steps below the wanted size, found by halving: a file may ask for any size at all. */
function largestFittingSize(input: FitTextInput, smallest: number): number {
  let fitting = smallest
  let tooLarge = input.fontSize
  for (;;) {
    const steps = Math.ceil((tooLarge - fitting) / 2 / FONT_SIZE_STEP_PT)
    const size = tooLarge - steps * FONT_SIZE_STEP_PT
    if (size <= fitting || size >= tooLarge) return fitting
    if (fitsInBox(input.text, size, input)) fitting = size
    else tooLarge = size
  }
}

/** As the label shows a text of several lines: a break at its very end begins no further one. */
function fitsLineByLine(input: FitTextInput, fontSize: number): boolean {
  const lines = input.text.split(/\r\n|\r|\n/)
  if (lines.length === 1) return false
  if (lines.at(-1) === '') lines.pop()
  return (
    lines.length * lineHeightMm(fontSize, input.lineHeight) <= input.boxHeight &&
    lines.every((line) => fitsInBox(line, fontSize, input))
  )
}

/** Keeps as many characters as fit; an emoji is one of them and never cut in half. */
function truncateWithEllipsis(input: FitTextInput, fontSize: number): FitTextResult {
  const characters = Array.from(input.text)
  const beginning = (count: number) => characters.slice(0, count).join('') + ELLIPSIS
  let fitting = 0
  let tooLong = characters.length
  // Measuring is slow: one character less at a time would take seconds for a long text.
  while (tooLong - fitting > 1) {
    const count = Math.floor((fitting + tooLong) / 2)
    if (fitsInBox(beginning(count), fontSize, input)) fitting = count
    else tooLong = count
  }
  const text = beginning(fitting)
  const fits = fitting > 0 || fitsInBox(text, fontSize, input)
  return { text, fontSize, truncated: true, shrunk: fontSize !== input.fontSize, fits }
}

function fitsInBox(text: string, fontSize: number, input: FitTextInput): boolean {
  const { boxWidth, boxHeight, lineHeight, letterSpacing, measureWidth } = input
  const gaps = Math.max(0, Array.from(text).length - 1)
  return (
    lineHeightMm(fontSize, lineHeight) <= boxHeight &&
    measureWidth(text, fontSize) + gaps * letterSpacing * MM_PER_PT <= boxWidth
  )
}

function lineHeightMm(fontSize: number, lineHeight: number): number {
  return fontSize * MM_PER_PT * lineHeight
}
