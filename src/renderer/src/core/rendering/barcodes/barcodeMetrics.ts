import { printRules } from '@/config/printRules'
import { dotToMm, mmToDot } from '@/core/units'
import type { BarcodeRenderOptions, StretchedBarcodeOptions } from './barcodeOptions'
import type { LinearEncoding, LinearSymbology } from './linearEncoding'

/** The distances of every barcode bitmap, in printer dots. */
export interface SymbolMetrics {
  readonly moduleCount: number
  /** On each side. */
  readonly quietZoneDot: number
  readonly barHeightDot: number
  /** Room for the text under the bars. */
  readonly textBlockDot: number
  /** Thickness of one ITF-14 bearer bar. */
  readonly bearerDot: number
  /** How far guard bars reach into the text block. */
  readonly guardDot: number
  readonly widthDot: number
  readonly heightDot: number
  readonly widthMm: number
  readonly heightMm: number
}

export interface BarcodeMetrics extends SymbolMetrics {
  readonly netWidthDot: number
}

export interface StretchedBarcodeMetrics extends SymbolMetrics {
  /** What the box has room for: a fraction for linear symbols. See `drawnModuleDot`. */
  readonly moduleDot: number
  /** The box has no room for the symbol: it is drawn at one dot per module, wider than the box. */
  readonly tooNarrow: boolean
  /** The text leaves no room for bars. */
  readonly tooShort: boolean
}

/** Between bars and text. */
export const TEXT_GAP_MM = 0.5
const TEXT_LINE_HEIGHT = 1.25
const MM_PER_PT = 25.4 / 72

export function ptToDot(pt: number): number {
  return mmToDot(pt * MM_PER_PT)
}

export function textBlockDotFor(showText: boolean, textSizePt: number): number {
  return showText ? mmToDot(TEXT_GAP_MM) + Math.ceil(ptToDot(textSizePt) * TEXT_LINE_HEIGHT) : 0
}

/** The white below the letters. */
export function textRestDotFor(textSizePt: number): number {
  return textBlockDotFor(true, textSizePt) - mmToDot(TEXT_GAP_MM) - ptToDot(textSizePt)
}

export function linearModuleMetrics(
  encoding: LinearEncoding,
  symbology: LinearSymbology,
  options: Required<BarcodeRenderOptions>,
): BarcodeMetrics {
  const { moduleWidth } = options
  const moduleCount = sumModules(encoding.pattern)
  const netWidthDot = moduleCount * moduleWidth
  const quietZoneDot = Math.max(
    mmToDot(options.quietZoneMm),
    printRules.symbology[symbology].minQuietModules * moduleWidth,
  )
  const barHeightDot = mmToDot(options.heightMm)
  const textBlockDot = textBlockDotFor(options.showText, options.textSizePt)
  const bearerDot = symbology === 'itf14' ? printRules.itf14BearerModules * moduleWidth : 0
  return {
    moduleCount,
    netWidthDot,
    quietZoneDot,
    barHeightDot,
    textBlockDot,
    bearerDot,
    guardDot: guardDotFor(encoding, textBlockDot, moduleWidth),
    ...sizeOf(netWidthDot + 2 * quietZoneDot, barHeightDot + 2 * bearerDot + textBlockDot),
  }
}

export function measureWithPattern(
  encoding: LinearEncoding,
  symbology: LinearSymbology,
  options: Required<StretchedBarcodeOptions>,
): StretchedBarcodeMetrics {
  const box = boxDots(options)
  const moduleCount = sumModules(encoding.pattern)
  const across = fitAcross(box, moduleCount, symbology)
  const { moduleDot } = across
  const { textBlockDot } = box
  const bearerDot =
    symbology === 'itf14'
      ? Math.max(
          printRules.itf14BearerModules,
          Math.round(printRules.itf14BearerModules * moduleDot),
        )
      : 0
  const freeHeightDot = box.heightDot - textBlockDot - 2 * bearerDot
  const tooShort = freeHeightDot < 1
  const barHeightDot = tooShort ? 1 : freeHeightDot
  return {
    moduleCount,
    ...across,
    barHeightDot,
    textBlockDot,
    bearerDot,
    guardDot: guardDotFor(encoding, textBlockDot, moduleDot),
    tooShort,
    ...sizeOf(across.widthDot, barHeightDot + 2 * bearerDot + textBlockDot),
  }
}

/** Bars are drawn in whole dots, whatever their box has room for. */
export function drawnModuleDot(moduleDot: number): number {
  return Math.floor(moduleDot)
}

export interface SymbolPlace {
  /** The white before the first bar. */
  readonly quietZoneDot: number
  /** Whole dots. */
  readonly moduleDot: number
}

/**
 * A fraction of a dot would make equal bars unequal, and scanners tell them apart by their widths. So
 * a stretched symbol takes the whole dots that fit, and what is left of its box is quiet zone.
 */
export function placeOnDots({
  widthDot,
  moduleCount,
  moduleDot,
}: SymbolMetrics & { readonly moduleDot: number }): SymbolPlace {
  const wholeDots = drawnModuleDot(moduleDot)
  const quietZoneDot = Math.floor((widthDot - moduleCount * wholeDots) / 2)
  return { quietZoneDot, moduleDot: wholeDots }
}

/** Both have whole dots on paper: less than half a one is no difference. */
export function isBeyondBox(neededMm: number, boxMm: number): boolean {
  return mmToDot(neededMm) > mmToDot(boxMm)
}

interface BoxDots {
  readonly widthDot: number
  readonly heightDot: number
  readonly userQuietDot: number
  readonly textBlockDot: number
}

export function boxDots(options: Required<StretchedBarcodeOptions>): BoxDots {
  const { boxWidthMm, boxHeightMm } = options
  if (!Number.isFinite(boxWidthMm) || !Number.isFinite(boxHeightMm)) {
    throw new RangeError(`条码元素框尺寸无效：${boxWidthMm} × ${boxHeightMm}`)
  }
  return {
    widthDot: Math.max(1, mmToDot(boxWidthMm)),
    heightDot: Math.max(1, mmToDot(boxHeightMm)),
    userQuietDot: mmToDot(options.quietZoneMm),
    textBlockDot: textBlockDotFor(options.showText, options.textSizePt),
  }
}

export function sizeOf(widthDot: number, heightDot: number) {
  return { widthDot, heightDot, widthMm: dotToMm(widthDot), heightMm: dotToMm(heightDot) }
}

function fitAcross(box: BoxDots, moduleCount: number, symbology: LinearSymbology) {
  const { widthDot, userQuietDot } = box
  const { minModuleWidth, minQuietModules } = printRules.symbology[symbology]
  const neededDot = (moduleDot: number) =>
    moduleCount * moduleDot + 2 * Math.max(userQuietDot, minQuietModules * moduleDot)
  const widestModule = Math.max(1, widthDot / (moduleCount + 2 * minQuietModules))
  const quietZoneDot = Math.max(userQuietDot, Math.ceil(minQuietModules * widestModule))
  // Rounded up, the quiet zones may take a dot that even the narrowest bars allowed still need.
  const leastModule = neededDot(minModuleWidth) <= widthDot ? minModuleWidth : 1
  return {
    moduleDot: Math.max(leastModule, (widthDot - 2 * quietZoneDot) / moduleCount),
    quietZoneDot,
    widthDot: Math.max(widthDot, neededDot(1)),
    tooNarrow: neededDot(1) > widthDot,
  }
}

/** Guard bars reach down between the digits; without digits they end with the other bars. */
function guardDotFor(encoding: LinearEncoding, textBlockDot: number, moduleDot: number): number {
  if (encoding.guardBars.size === 0) return 0
  return Math.min(textBlockDot, Math.round(printRules.eanGuardExtensionModules * moduleDot))
}

function sumModules(pattern: readonly number[]): number {
  return pattern.reduce((sum, width) => sum + width, 0)
}
