import { BARCODE_DEFAULTS, QRCODE_DEFAULTS } from '@/core/document/records'
import type { BarcodeFit, LabelElement } from '@/core/document/records'
import type { MmSize } from '@/core/geometry/mmRect'
import { dotToMm } from '@/core/units'
import { validateBarcode } from '../barcodeContent'
import { validateBarcodeSize } from '../barcodeSize'
import { encodedContent } from '../barcodeValue'
import { renderRefusalOf } from '../renderRefusal'
import { measureBarcode, measureStretchedBarcode } from './barcode'
import { symbolOptions } from './barcodeElement'
import { drawnModuleDot, isBeyondBox } from './barcodeMetrics'
import { measureInBox } from './codeReach'
import { printedBarcodeSize } from './printedSize'
import { measureQRCode } from './qrcode'
import { EncoderNotLoadedError } from './symbolEncoder'

export interface BarcodeFitMeasure {
  readonly neededWidthMm: number
  readonly neededHeightMm: number
  readonly boxWidthMm: number
  readonly overflow: boolean
  readonly fit: BarcodeFit
  /** As it is drawn: whole dots. */
  readonly moduleDot: number
  readonly barHeightMm: number
}

interface QrcodeFitMeasure {
  readonly neededSizeMm: number
  readonly boxSizeMm: number
  readonly moduleCount: number
  readonly overflow: boolean
}

/** What a barcode or QR code with a fixed text encodes: never its prefix and suffix. Else empty. */
export function resolveBarcodeContent(
  element: Pick<LabelElement, 'type' | 'barcode' | 'source'>,
): string {
  const { source } = element
  if (source.mode !== 'static' || source.value.trim() === '') return ''
  return encodedContent(element, source.value)
}

/** Why a code with a fixed text shows nothing, as the check before a print says it. Null without a text. */
export function codeRefusal(element: LabelElement): string | null {
  const content = resolveBarcodeContent(element)
  if (content === '') return null
  const { type, barcode = BARCODE_DEFAULTS, qrcode = QRCODE_DEFAULTS } = element
  const symbology = barcode.symbology ?? 'code128'
  const reason = type === 'barcode' ? validateBarcode(symbology, content).reason : null
  if (reason !== null) return reason
  try {
    if (type === 'qrcode') measureQRCode({ ...qrcode, content })
    else measureInBox(element, barcode, content)
    return null
  } catch (error) {
    const refusal = renderRefusalOf(error)
    if (refusal === null) throw error
    return refusal
  }
}

export function isStretchBarcode({ barcode }: Pick<LabelElement, 'barcode'>): boolean {
  return barcode?.fit === 'stretch'
}

/** The room that a barcode needs; null without a content that it can hold. */
export function measureBarcodeFit(
  element: LabelElement,
  boxWidthMm = element.width,
  boxHeightMm = element.height,
): BarcodeFitMeasure | null {
  const style = element.barcode ?? BARCODE_DEFAULTS
  const options = symbolOptions(resolveBarcodeContent(element), style)
  if (isStretchBarcode(element)) {
    const size = ifEncodable(() => measureStretchedBarcode({ ...options, boxWidthMm, boxHeightMm }))
    if (!size) return null
    const overflow = size.tooNarrow || size.tooShort
    const moduleDot = drawnModuleDot(size.moduleDot)
    return { ...needsOf(size), boxWidthMm, overflow, fit: 'stretch', moduleDot }
  }
  const { moduleWidth, barHeight } = style
  const size = ifEncodable(() => measureBarcode({ ...options, moduleWidth, heightMm: barHeight }))
  if (!size) return null
  const overflow = isBeyondBox(size.widthMm, boxWidthMm)
  return { ...needsOf(size), boxWidthMm, overflow, fit: 'module', moduleDot: moduleWidth }
}

export function measureQrcodeFit(
  element: LabelElement,
  boxSizeMm = Math.min(element.width, element.height),
): QrcodeFitMeasure | null {
  const content = resolveBarcodeContent(element)
  const size = ifEncodable(() => measureQRCode({ ...(element.qrcode ?? QRCODE_DEFAULTS), content }))
  if (!size) return null
  const { sizeMm, moduleCount } = size
  const overflow = isBeyondBox(sizeMm, boxSizeMm)
  return { neededSizeMm: sizeMm, boxSizeMm, moduleCount, overflow }
}

/** Why a print would refuse the size of a barcode with a fixed text, beside a box that is too narrow. */
export function barcodeSizeRefusals(element: LabelElement, label: MmSize): readonly string[] {
  const style = element.barcode ?? BARCODE_DEFAULTS
  const { symbology = 'code128' } = style
  const { valid, completedValue } = validateBarcode(symbology, resolveBarcodeContent(element))
  const size = valid && ifEncodable(() => printedBarcodeSize(element, style, completedValue, label))
  if (!size) return []
  const tooShort = style.fit !== 'stretch' && size.tooShort
  return validateBarcodeSize({ symbology, ...size, tooNarrow: false, tooShort }).reasons
}

/** While a label is designed, content and sizes that cannot be printed are an everyday state. */
export function ifEncodable<Code>(encode: () => Code | null): Code | null {
  try {
    return encode()
  } catch (error) {
    if (error instanceof EncoderNotLoadedError) throw error
    return null
  }
}

function needsOf(size: { widthMm: number; heightMm: number; barHeightDot: number }) {
  return {
    neededWidthMm: size.widthMm,
    neededHeightMm: size.heightMm,
    barHeightMm: dotToMm(size.barHeightDot),
  }
}
