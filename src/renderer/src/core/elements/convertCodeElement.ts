import { appConfig } from '@/config/appConfig'
import { ELEMENT_NAMES, type LabelElement } from '../document/records'
import { barcodeStyle, qrcodeStyle } from './elementStyles'
import { normalizeElement, qrcodeSide } from './normalizeElement'

type CodeType = 'barcode' | 'qrcode'

/** Makes a barcode a QR code or the other way round; what it shows stays. */
export function convertCodeElement(
  element: LabelElement,
  target: CodeType,
  labelWidthMm?: number,
): LabelElement {
  const { barcode: _barcode, qrcode: _qrcode, ...kept } = element
  const renamed = { ...kept, name: convertedName(element, target) }
  if (target === 'qrcode') {
    const side = qrcodeSide(element)
    return normalizeElement({
      ...renamed,
      type: 'qrcode',
      width: side,
      height: side,
      qrcode: qrcodeStyle(),
    })
  }
  return normalizeElement({
    ...renamed,
    type: 'barcode',
    width: barcodeWidth(element, labelWidthMm),
    height: appConfig.designerDefaultElementSizeMm.barcode.height,
    barcode: barcodeStyle(),
  })
}

/** The usual width, less where the label ends before, but never narrower than the element was. */
function barcodeWidth({ x, width }: LabelElement, labelWidthMm: number | undefined): number {
  const usual = appConfig.designerDefaultElementSizeMm.barcode.width
  const room = labelWidthMm === undefined ? usual : labelWidthMm - x
  return Math.max(Math.min(usual, room), Math.min(usual, width))
}

/** Only a name that the program gave follows the kind: the display name and a number. */
function convertedName({ type, name }: LabelElement, target: CodeType): string {
  const displayName = ELEMENT_NAMES[type === 'qrcode' ? 'qrcode' : 'barcode']
  const number = name.startsWith(`${displayName} `) ? name.slice(displayName.length + 1) : ''
  return /^[0-9]+$/.test(number) ? `${ELEMENT_NAMES[target]} ${number}` : name
}
