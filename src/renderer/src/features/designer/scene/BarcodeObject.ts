import { BARCODE_DEFAULTS, QRCODE_DEFAULTS, type LabelElement } from '@/core/document/records'
import { loadBarcode } from '@/core/rendering/barcodes/barcodeElement'
import { codeRefusal, ifEncodable, resolveBarcodeContent } from '@/core/rendering/barcodes/codeFit'
import { loadQrcode } from '@/core/rendering/barcodes/qrcodeElement'
import { labelImageUrl } from '@/core/rendering/labelImage'
import type { LabelBitmap } from '@/core/rendering/types'
import { PlaceholderBox } from './PlaceholderBox'
import { toScenePx } from './sceneUnits'

/** A barcode, a QR code or an image: the very bitmap that is printed. */
export class BarcodeObject extends PlaceholderBox {
  /** Null while there is nothing to draw. It may be larger than the box. */
  bitmap: LabelBitmap | null = null
  /** The last one that was decoded: it stays, at the new size, while its successor decodes. */
  private barcodeImage: HTMLImageElement | null = null
  private fitImage = false

  override show(element: LabelElement): void {
    const before = this.bitmap
    this.bitmap = bitmapOf(element)
    this.fitImage = element.type === 'image'
    super.show(element)
    if (!this.bitmap) {
      this.barcodeImage = null
      if (!this.fitImage) this.label = codeRefusal(element) ?? this.label
    } else if (this.bitmap.dataUrl !== before?.dataUrl) void this.loadBitmap(this.bitmap.dataUrl)
  }

  private async loadBitmap(dataUrl: string): Promise<void> {
    const image = await decode(dataUrl)
    if (dataUrl !== this.bitmap?.dataUrl) return
    this.barcodeImage = image
    this.canvas?.requestRenderAll()
  }

  override _render(context: CanvasRenderingContext2D): void {
    const { bitmap, barcodeImage: image } = this
    if (!bitmap && !this.fitImage) super._render(context)
    if (!bitmap || !image) return
    const scaleX = toScenePx(bitmap.widthMm) / image.naturalWidth
    const scaleY = toScenePx(bitmap.heightMm) / image.naturalHeight
    const kept = Math.min(scaleX, scaleY)
    context.translate(-(this.width + this.strokeWidth) / 2, -(this.height + this.strokeWidth) / 2)
    context.scale(this.fitImage ? kept : scaleX, this.fitImage ? kept : scaleY)
    // Enlarged, a code shows its dots; made smaller without smoothing it would lose bars.
    context.imageSmoothingEnabled = this.fitImage || context.getTransform().a < 1
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0)
  }
}

function bitmapOf(element: LabelElement): LabelBitmap | null {
  const { type, width, height, barcode = BARCODE_DEFAULTS, qrcode = QRCODE_DEFAULTS } = element
  if (type === 'image') {
    const dataUrl = labelImageUrl(element.image?.dataUrl)
    return dataUrl === null ? null : { dataUrl, widthMm: width, heightMm: height }
  }
  const content = resolveBarcodeContent(element)
  return ifEncodable(() =>
    type === 'qrcode' ? loadQrcode(content, qrcode) : loadBarcode(content, barcode, element),
  )
}

/** Null for a damaged picture, of which the print shows nothing either. */
function decode(dataUrl: string): Promise<HTMLImageElement | null> {
  return new Promise((resolve) => {
    const image = new Image()
    image.addEventListener('load', () => resolve(image))
    image.addEventListener('error', () => resolve(null))
    image.src = dataUrl
  })
}
