import { BARCODE_DEFAULTS, QRCODE_DEFAULTS, type LabelElement } from '@/core/document/records'
import { loadBarcode } from '@/core/rendering/barcodes/barcodeElement'
import { ifEncodable, resolveBarcodeContent } from '@/core/rendering/barcodes/codeFit'
import { loadQrcode } from '@/core/rendering/barcodes/qrcodeElement'
import type { Drawing } from './drawing'
import { drawPlaceholder } from './drawPlaceholder'
import { pictureOf } from './picture'
import { sceneSize, toScenePx } from './sceneUnits'

/** The very bitmap that is printed, which may be larger than the box. */
export function drawCode(element: LabelElement, redraw: () => void, before?: Drawing): Drawing {
  const { type, barcode = BARCODE_DEFAULTS, qrcode = QRCODE_DEFAULTS } = element
  const content = resolveBarcodeContent(element)
  const bitmap = ifEncodable(() =>
    type === 'qrcode' ? loadQrcode(content, qrcode) : loadBarcode(content, barcode, element),
  )
  if (!bitmap) return drawPlaceholder(element)
  const box = sceneSize(element)
  const [width, height] = [toScenePx(bitmap.widthMm), toScenePx(bitmap.heightMm)]
  const picture = pictureOf(bitmap.dataUrl, redraw, before?.picture)
  return {
    width: Math.max(box.width, width),
    height: Math.max(box.height, height),
    picture,
    draw(context) {
      const { image } = picture
      if (!image) return
      context.scale(width / image.naturalWidth, height / image.naturalHeight)
      // Enlarged, a code shows its dots; made smaller without smoothing it would lose bars.
      context.imageSmoothingEnabled = context.getTransform().a < 1
      context.imageSmoothingQuality = 'high'
      context.drawImage(image, 0, 0)
    },
  }
}
