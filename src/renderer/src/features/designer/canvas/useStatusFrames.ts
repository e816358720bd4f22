/*
 * Turns three reactive inputs into a flat list of frames for the canvas to draw. Binding results
 * come from the stored elements, overflow from the displayed ones, and the last computed joins the
 * two by element id. An element can yield two frames at once, one for its column and one for its
 * size. Code measurements are carried over from one run to the next, because encoding is the
 * costly step.
 */
import { computed, type Ref } from 'vue'
import { brand } from '@brands/registry'
import { columnsRead } from '@/core/document/columnBinding'
import type { LabelElement } from '@/core/document/records'
import { isCodeElement } from '@/core/elements/isCodeElement'
import { overhang, type MmRect, type MmSize } from '@/core/geometry/mmRect'
import { DISTANCE_EPSILON } from '@/core/geometry/snapping'
import { measureBarcodeFit, measureQrcodeFit } from '@/core/rendering/barcodes/codeFit'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { looksAlike } from '../scene/looksAlike'

export interface StatusFrame {
  readonly key: string
  readonly elementId: string
  readonly kind: 'byKey' | 'lost' | 'overflow'
  readonly rect: MmRect
}

interface CodeMeasurement {
  readonly element: LabelElement
  readonly overflow: boolean
}

/** The warnings around elements: a doubtful or lost column, and whatever does not fit. */
export function useStatusFrames(
  stored: Readonly<Ref<readonly LabelElement[]>>,
  displayed: Readonly<Ref<readonly LabelElement[]>>,
  paperMm: Readonly<Ref<MmSize>>,
) {
  const sheet = useSheetStore()
  // Where columns are not bound by letter, elements that read no named column are left out before
  // the check, so they cannot get a binding frame.
  const { issues } = useBindingCheck({
    elements: computed(() =>
      brand.features.bindsByColumnLetter ? stored.value : stored.value.filter(namesColumn),
    ),
    columns: () => sheet.columns,
  })
  const bindingKinds = computed(
    () => new Map(issues.value.map(({ elementId, result }) => [elementId, result.status])),
  )

  // Vue hands in the previous map, from which unchanged codes take their result. The map is built
  // anew from the displayed codes, so removed elements drop out of it.
  const measurements = computed<ReadonlyMap<string, CodeMeasurement>>((before) => {
    const codes = displayed.value.filter(isCodeElement)
    return new Map(codes.map((code) => [code.id, measure(code, before?.get(code.id))]))
  })

  return computed(() => {
    const [kinds, codes, paper] = [bindingKinds.value, measurements.value, paperMm.value]
    const frames: StatusFrame[] = []
    for (const rect of displayed.value.filter(({ visible }) => visible)) {
      const elementId = rect.id
      const kind = kinds.get(elementId)
      // Any other status, or no issue at all, gives no binding frame.
      if (kind === 'byKey' || kind === 'lost') {
        frames.push({ key: `${elementId}:binding`, elementId, kind, rect })
      }
      // Elements that are not codes have no entry in the map and are judged by the paper edge
      // alone. The epsilon keeps rounding noise from counting as overhang.
      if (codes.get(elementId)?.overflow || overhang(rect, paper) > DISTANCE_EPSILON) {
        frames.push({ key: `${elementId}:overflow`, elementId, kind: 'overflow', rect })
      }
    }
    return frames
  })
}

/** A column without a header is known by its letter alone, which is no reason for a warning. */
function namesColumn({ source }: LabelElement): boolean {
  return columnsRead(source).some(({ columnName }) => columnName.trim() !== '')
}

/** Measuring a code means encoding it. */
function measure(element: LabelElement, before: CodeMeasurement | undefined): CodeMeasurement {
  // The old answer is paired with the new element, so the next comparison is made against the
  // latest state.
  if (before && looksAlike(before.element, element)) return { element, overflow: before.overflow }
  const fit = element.type === 'qrcode' ? measureQrcodeFit(element) : measureBarcodeFit(element)
  // A code for which no fit comes back counts as not overflowing.
  return { element, overflow: fit?.overflow ?? false }
}
