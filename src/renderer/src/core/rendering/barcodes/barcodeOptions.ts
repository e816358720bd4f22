import { designer } from '@/config/designTokens'
import { printRules } from '@/config/printRules'
import type { BarcodeSymbology } from '@/core/document/records'
import { SettingError } from '../settingError'

interface SymbolOptions {
  readonly content: string
  /** On each side. */
  readonly quietZoneMm?: number
  readonly showText?: boolean
  readonly textSizePt?: number
  readonly fontFamily?: string
  readonly fontWeight?: 'normal' | 'bold'
  readonly symbology?: BarcodeSymbology
}

/** Sized by the module width. */
export interface BarcodeRenderOptions extends SymbolOptions {
  /** In whole dots. */
  readonly moduleWidth: number
  /** The height of the bars, without the text. */
  readonly heightMm: number
}

/** Sized by the element's box. */
export interface StretchedBarcodeOptions extends SymbolOptions {
  readonly boxWidthMm: number
  readonly boxHeightMm: number
}

const DEFAULTS = {
  quietZoneMm: printRules.defaultQuietZoneMm,
  showText: true,
  textSizePt: designer.barcode.textSizePt,
  fontFamily: designer.barcode.fontFamily,
  fontWeight: 'normal',
  symbology: 'code128',
} as const satisfies Omit<SymbolOptions, 'content'>

export function resolveOptions(options: BarcodeRenderOptions): Required<BarcodeRenderOptions> {
  const { moduleWidth, heightMm } = options
  return { moduleWidth, heightMm, ...resolveSymbolOptions(options) }
}

export function resolveStretchOptions(
  options: StretchedBarcodeOptions,
): Required<StretchedBarcodeOptions> {
  const { boxWidthMm, boxHeightMm } = options
  return { boxWidthMm, boxHeightMm, ...resolveSymbolOptions(options) }
}

function resolveSymbolOptions(options: SymbolOptions): Required<SymbolOptions> {
  return {
    content: options.content,
    quietZoneMm: options.quietZoneMm ?? DEFAULTS.quietZoneMm,
    showText: options.showText ?? DEFAULTS.showText,
    textSizePt: options.textSizePt ?? DEFAULTS.textSizePt,
    fontFamily: options.fontFamily ?? DEFAULTS.fontFamily,
    fontWeight: options.fontWeight ?? DEFAULTS.fontWeight,
    symbology: options.symbology ?? DEFAULTS.symbology,
  }
}

/** A matrix symbol takes its height from its modules. */
export function assertValidOptions(options: Required<BarcodeRenderOptions>): void {
  assertValidModuleWidth(options.moduleWidth)
  if (options.symbology !== 'datamatrix') assertValidBarHeight(options.heightMm)
}

function assertValidModuleWidth(moduleWidth: number): void {
  const { minModuleWidth, maxModuleWidth } = printRules
  if (!Number.isInteger(moduleWidth)) {
    throw new SettingError(
      `条码模块宽度必须是整数个打印点，当前值 ${moduleWidth}。非整数会导致同一条码内竖线宽窄不一，扫码枪无法识别。`,
    )
  }
  if (moduleWidth < minModuleWidth || moduleWidth > maxModuleWidth) {
    throw new SettingError(
      `条码模块宽度必须在 ${minModuleWidth}–${maxModuleWidth} 个打印点之间，当前值 ${moduleWidth}。`,
    )
  }
}

function assertValidBarHeight(heightMm: number): void {
  const { minBarcodeHeightMm } = printRules
  if (Number.isFinite(heightMm) && heightMm >= minBarcodeHeightMm) return
  throw new SettingError(
    `条码高度不得小于 ${minBarcodeHeightMm}mm，当前值 ${heightMm}mm。过低的条码会让扫码枪的扫描线容易扫出条码区域之外。`,
  )
}
