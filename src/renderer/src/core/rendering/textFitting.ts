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

/** Judges the text as one line: shrinks it as far as its style allows, then cuts it short. */
export function fitText(input: FitTextInput): FitTextResult {
  const { text, boxWidth, boxHeight, fontSize, overflow } = input
  const unchanged = { text, fontSize, truncated: false, shrunk: false, fits: true }
  if (text === '') return unchanged
  if (boxWidth <= 0 || boxHeight <= 0) return { ...unchanged, text: '', fits: false }
  if (fitsInBox(text, fontSize, input)) return unchanged
  if (overflow === 'ellipsis') return truncateWithEllipsis(input, fontSize)

  const minimum = Math.max(input.minFontSize, printRules.minFontSizePt)
  let size = fontSize
  while (size > minimum) {
    size = Math.max(minimum, size - FONT_SIZE_STEP_PT)
    if (fitsInBox(text, size, input)) return { ...unchanged, fontSize: size, shrunk: true }
  }
  return truncateWithEllipsis(input, size)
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
  const gaps = Array.from(text).length - 1
  const width = measureWidth(text, fontSize) + gaps * letterSpacing * MM_PER_PT
  return width <= boxWidth && fontSize * MM_PER_PT * lineHeight <= boxHeight
}
