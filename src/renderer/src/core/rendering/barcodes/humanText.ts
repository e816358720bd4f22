import { printRules } from '@/config/printRules'
import type { BarcodeSymbology } from '@/core/document/records'
import { mmToDot } from '@/core/units'
import { ptToDot, TEXT_GAP_MM } from './barcodeMetrics'
import type { BarcodeRenderOptions } from './barcodeOptions'

export type TextStyle = Required<
  Pick<BarcodeRenderOptions, 'textSizePt' | 'fontFamily' | 'fontWeight'>
>

const TEXT_FONT_STACK = 'Consolas, "Courier New", monospace'

/** So wide are the bars of one digit. */
const DIGIT_MODULES = 7
/** The share of its cell that a digit may fill. */
const GTIN_DIGIT_FILL = 0.9

export interface DigitPlace {
  /** In modules from the first guard bar on. */
  readonly centre: number
  readonly sizeFactor: number
}

/** Guard bars that reach down into the text: each digit stands under its own bars. */
export const DIGIT_PLACES: Partial<Record<BarcodeSymbology, readonly DigitPlace[]>> = {
  ean13: [{ centre: -4.5, sizeFactor: 1 }, ...digitsFrom(3, 6), ...digitsFrom(50, 6)],
  upca: [
    { centre: -4.5, sizeFactor: 0.8 },
    ...digitsFrom(10, 5),
    ...digitsFrom(50, 5),
    { centre: 99.5, sizeFactor: 0.8 },
  ],
}

function digitsFrom(firstModule: number, count: number): DigitPlace[] {
  return Array.from({ length: count }, (_, index) => ({
    centre: firstModule + DIGIT_MODULES * (index + 0.5),
    sizeFactor: 1,
  }))
}

/** One centred line; too long a text shrinks once to the symbol's width. */
export function drawHumanText(
  context: CanvasRenderingContext2D,
  text: string,
  widthDot: number,
  style: TextStyle,
): void {
  const sizeDot = fittingSize(context, text, widthDot, style)
  drawCentred(context, text, widthDot / 2, sizeDot, style)
}

export function drawDigits(
  context: CanvasRenderingContext2D,
  text: string,
  places: readonly DigitPlace[],
  { quietZoneDot, moduleDot }: { readonly quietZoneDot: number; readonly moduleDot: number },
  style: TextStyle,
): void {
  const cellDot = DIGIT_MODULES * moduleDot * GTIN_DIGIT_FILL
  const baseDot = fittingSize(context, '0', cellDot, style)
  places.forEach(({ centre, sizeFactor }, index) => {
    const sizeDot = Math.max(1, Math.floor(baseDot * sizeFactor))
    const x = Math.round(quietZoneDot + centre * moduleDot)
    drawCentred(context, text.charAt(index), x, sizeDot, style)
  })
}

function fittingSize(
  context: CanvasRenderingContext2D,
  text: string,
  allowedDot: number,
  style: TextStyle,
): number {
  const sizeDot = ptToDot(style.textSizePt)
  context.font = textFont(sizeDot, style)
  const measuredDot = context.measureText(text).width
  if (measuredDot <= allowedDot) return sizeDot
  return Math.max(1, Math.floor((sizeDot * allowedDot) / measuredDot))
}

function drawCentred(
  context: CanvasRenderingContext2D,
  text: string,
  x: number,
  sizeDot: number,
  style: TextStyle,
): void {
  context.font = textFont(sizeDot, style)
  context.fillStyle = printRules.printColor
  context.textAlign = 'center'
  context.textBaseline = 'top'
  context.fillText(text, x, mmToDot(TEXT_GAP_MM))
}

function textFont(sizeDot: number, { fontFamily, fontWeight }: TextStyle): string {
  // A canvas keeps its former font when it is given one that it cannot read.
  const family = fontFamily.replace(/["\\\n\r\f]/g, '').trim()
  const families = family === '' ? TEXT_FONT_STACK : `"${family}", ${TEXT_FONT_STACK}`
  return `${fontWeight} ${sizeDot}px ${families}`
}
