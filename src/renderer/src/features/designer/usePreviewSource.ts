import type { ElementSource, LabelElement } from '@/core/document/records'
import { isCodeElement } from '@/core/elements/isCodeElement'
import { isLinearCode } from '@/core/rendering/barcodeValue'
import { resolvePreviewSource } from '@/core/rendering/previewSource'
import { useLiveRow } from '@/stores/print/liveRow'

/**
 * What an element would print for the row that the user is in, as a fixed text. That of a barcode
 * or a QR code has neither prefix nor suffix, which a scanner never reads.
 */
export function usePreviewSource(): (element: LabelElement) => ElementSource {
  const live = useLiveRow()

  return (element) => {
    const source = isCodeElement(element)
      ? { ...element.source, prefix: '', suffix: '' }
      : element.source
    return resolvePreviewSource(
      { source },
      { ...live.content, hidesCellEnds: isLinearCode(element) },
    )
  }
}
