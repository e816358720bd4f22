import type { ElementSource, LabelElement } from '@/core/document/records'
import { isCodeElement } from '@/core/elements/isCodeElement'
import { resolvePreviewSource } from '@/core/rendering/previewSource'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useUiStore } from '@/stores/ui/uiStore'

/**
 * What an element would print for the sheet's current row today, as a fixed text. That of a barcode
 * or a QR code has neither prefix nor suffix, which a scanner never reads.
 */
export function usePreviewSource(): (element: LabelElement) => ElementSource {
  const sheet = useSheetStore()
  const ui = useUiStore()

  return (element) => {
    const source = isCodeElement(element)
      ? { ...element.source, prefix: '', suffix: '' }
      : element.source
    return resolvePreviewSource({ source }, sheet.rows, sheet.columns, ui.sheetCurrentRow)
  }
}
