import { printRules } from '@/config/printRules'
import type { TextStyle } from '../document/records'
import { cssPxToMm, mmToCssPx } from '../units'
import { overhang, type MmRect, type MmSize } from '../geometry/mmRect'
import type { FitTextResult } from './textFitting'
import { layOutText, measureContext, type TextRun } from './textLayout'

/** Less than half a dot is rounding. */
const EDGE_TOLERANCE_MM = 0.5 / printRules.dotPerMm
/** Ink is measured in whole pixels. */
const ZOOM = 16

export function isWithin(ink: MmRect, label: MmSize): boolean {
  return overhang(ink, label) <= EDGE_TOLERANCE_MM
}

/**
 * What comes out whole of a text that the edge of the label cuts; null when all of it does. A box may
 * be larger than the label: what counts is where its text stands.
 */
export function textBeyondEdge(
  { text, fontSize }: FitTextResult,
  element: MmRect,
  style: TextStyle,
  label: MmSize,
): string | null {
  // The box hides what reaches beyond it.
  if (isWithin(element, label)) return null
  const box = { width: toPx(element.width), height: toPx(element.height) }
  const sizes = { fontSize: fontSize * ZOOM, letterSpacing: style.letterSpacing * ZOOM }
  const { runs, ...font } = layOutText(text, { ...style, ...sizes }, box)
  const context = measureContext(font)
  const parts = runs.map((run) => wholeCharacters(run, context, element, label))
  if (parts.every((part, index) => part === runs[index]?.text)) return null
  const isNewLine = (index: number) => index > 0 && runs[index]?.y !== runs[index - 1]?.y
  const left = parts.map((part, index) => (isNewLine(index) ? `\n${part}` : part))
  return left.join('').trim()
}

/** The characters that no edge cuts through. */
function wholeCharacters(
  { text, x, y, stretch }: TextRun,
  context: CanvasRenderingContext2D,
  element: MmRect,
  label: MmSize,
): string {
  const start = element.x + toMm(x)
  const ink = context.measureText(text)
  const [above, below] = [ink.actualBoundingBoxAscent, ink.actualBoundingBoxDescent]
  const place = commonPart(element, {
    x: start - toMm(ink.actualBoundingBoxLeft * stretch),
    y: element.y + toMm(y - above),
    width: toMm((ink.actualBoundingBoxLeft + ink.actualBoundingBoxRight) * stretch),
    height: toMm(above + below),
  })
  if (isWithin(place, label)) return text
  if (!isWithin({ ...place, x: 0, width: 0 }, label)) return ''
  const characters = Array.from(text)
  const endOf = (index: number) =>
    start + toMm(context.measureText(characters.slice(0, index + 1).join('')).width * stretch)
  const firstEndingBehind = (edge: number) =>
    firstIndex(characters.length, (index) => endOf(index) > edge + EDGE_TOLERANCE_MM)
  const first = place.x < -EDGE_TOLERANCE_MM ? firstEndingBehind(0) + 1 : 0
  return characters.slice(first, firstEndingBehind(label.width)).join('')
}

function commonPart(one: MmRect, other: MmRect): MmRect {
  const [x, y] = [Math.max(one.x, other.x), Math.max(one.y, other.y)]
  return {
    x,
    y,
    width: Math.min(one.x + one.width, other.x + other.width) - x,
    height: Math.min(one.y + one.height, other.y + other.height) - y,
  }
}

const toPx = (mm: number) => mmToCssPx(mm, ZOOM)
const toMm = (px: number) => cssPxToMm(px, ZOOM)

/** Searches by halving: measuring is slow. */
function firstIndex(length: number, isFound: (index: number) => boolean): number {
  let [from, to] = [0, length]
  while (from < to) {
    const middle = Math.floor((from + to) / 2)
    if (isFound(middle)) to = middle
    else from = middle + 1
  }
  return from
}
