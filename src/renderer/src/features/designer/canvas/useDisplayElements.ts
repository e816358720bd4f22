import { computed, type Ref } from 'vue'
import type { ElementSource, LabelElement } from '@/core/document/records'
import type { MmRect } from '@/core/geometry/mmRect'
import { isStretchBarcode } from '@/core/rendering/barcodes/codeFit'
import { byStacking } from '@/core/templates/stacking'
import { useUiStore } from '@/stores/ui/uiStore'
import { usePreviewSource } from '../usePreviewSource'

/** The elements as they are to be seen, from the lowest up: with real data, and in mid-gesture. */
export function useDisplayElements(
  elements: Readonly<Ref<readonly LabelElement[]>>,
  transformPreview: Readonly<Ref<ReadonlyMap<string, MmRect>>>,
) {
  const ui = useUiStore()
  const previewSource = usePreviewSource()

  function sourceOf(element: LabelElement): ElementSource {
    const { source } = element
    if (!ui.designerRealData || source.mode === 'static' || isUnbound(source)) return source
    const resolved = previewSource(element)
    const isEmpty = resolved.mode !== 'static' || resolved.value === ''
    return isEmpty && resolved.emptyBehavior === 'placeholder' ? element.source : resolved
  }

  const atRest = computed(() =>
    elements.value.toSorted(byStacking).map((one) => displayElement(one, sourceOf(one))),
  )
  return computed(() => {
    const liveBoxes = transformPreview.value
    return atRest.value.map((element) => {
      const liveBox = liveBoxes.get(element.id)
      return liveBox ? withLiveBox(element, liveBox) : element
    })
  })
}

/** A field that was just drawn has no data to show, and must be seen to be bound. */
function isUnbound(source: ElementSource): boolean {
  return source.mode === 'column' && source.columnKey === '' && source.columnName === ''
}

/** Both kinds of text print alike, so it is the source that tells a text from a field. */
function displayElement(element: LabelElement, source: ElementSource): LabelElement {
  const isText = element.type === 'text' || element.type === 'field'
  const textType = source.mode === 'static' ? 'text' : 'field'
  const type = isText ? textType : element.type
  return type === element.type && source === element.source ? element : { ...element, type, source }
}

/** A barcode that is resized by hand will be stored as stretched. */
function withLiveBox(element: LabelElement, box: MmRect): LabelElement {
  const { barcode, width, height } = element
  const isResized = box.width !== width || box.height !== height
  if (!barcode || !isResized || isStretchBarcode(element)) return { ...element, ...box }
  return { ...element, ...box, barcode: { ...barcode, fit: 'stretch' } }
}
