import type { ElementSource, LabelElement } from '@/core/document/records'
import { isCodeElement } from '@/core/elements/isCodeElement'
import { isLinearCode } from '@/core/rendering/barcodeValue'
import { resolvePreviewSource } from '@/core/rendering/previewSource'
import { useLiveRow } from '@/stores/print/liveRow'

/**
 * What an element would print for the row that the user is in, as a fixed text, after one label for
 * each row above. A barcode or a QR code has neither prefix nor suffix, which a scanner never reads.
 */
export function usePreviewSource(): (element: LabelElement) => ElementSource {
  const live = useLiveRow()

  return (element) => {
    const source = isCodeElement(element)
      ? { ...element.source, prefix: '', suffix: '' }
      : element.source
    const above = Math.max(0, live.rowIndex)
    const pieceIndex = live.content.pieceIndex + above
    const rowIndex = live.content.rowIndex + above
    const context = { ...live.content, pieceIndex, rowIndex, hidesCellEnds: isLinearCode(element) }
    return resolvePreviewSource({ source }, context)
  }
}
