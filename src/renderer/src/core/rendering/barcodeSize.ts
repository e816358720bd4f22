import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import type { BarcodeSymbology } from '../document/records'

export interface BarcodeSizeInput {
  readonly symbology: BarcodeSymbology
  /** A fraction for a stretched barcode. */
  readonly moduleWidthDot: number
  /** On one side. */
  readonly quietZoneModules: number
  /** The height of the bars, without the text. */
  readonly heightMm: number
  /** The measured symbol does not fit its element. */
  readonly tooNarrow?: boolean
  readonly tooShort?: boolean
  /** Where the modules are too narrow: what would make them wide enough. */
  readonly remedy?: BarcodeRemedy
}

export interface BarcodeRemedy {
  readonly elementName: string
  readonly neededWidthMm: number
  /** Null for bars, which print at any height. */
  readonly neededHeightMm: number | null
  /** The side on which the label has no room for it. */
  readonly narrowLabel: { readonly side: '宽' | '高'; readonly mm: number } | null
}

interface BarcodeSizeCheck {
  readonly valid: boolean
  readonly tooNarrow: boolean
  readonly tooShort: boolean
  /** For the user. */
  readonly reasons: readonly string[]
}

/** Heights come in whole dots: half a one is lost to rounding. */
const HEIGHT_TOLERANCE_MM = 0.5 / printRules.dotPerMm

const texts = scene.barcode.validation

/** Against what the standards ask of a symbol that every scanner reads. */
export function validateBarcodeSize(input: BarcodeSizeInput): BarcodeSizeCheck {
  const { symbology, moduleWidthDot, quietZoneModules, heightMm } = input
  const { minModuleWidth, minQuietModules, minHeightMm } = printRules.symbology[symbology]

  const widthReasons = [
    moduleWidthDot < minModuleWidth &&
      texts.moduleTooNarrow(symbology, minModuleWidth, input.remedy),
    quietZoneModules < minQuietModules && texts.quietZoneTooNarrow(symbology, minQuietModules),
    input.tooNarrow && texts.barcodeTooNarrow(symbology),
  ].filter((reason) => typeof reason === 'string')
  const tooNarrow = widthReasons.length > 0
  const areBarsLow = heightMm + HEIGHT_TOLERANCE_MM < minHeightMm
  const tooShort = areBarsLow || input.tooShort === true
  const heightReason = areBarsLow
    ? texts.barcodeTooShort(symbology, minHeightMm)
    : texts.boxTooLow(symbology)
  return {
    valid: !tooNarrow && !tooShort,
    tooNarrow,
    tooShort,
    reasons: tooShort ? [...widthReasons, heightReason] : widthReasons,
  }
}
