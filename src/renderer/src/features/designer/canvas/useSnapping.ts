/*
 * Supplies the snapping rules for a gesture and holds the guides it shows. A gesture asks for a
 * context at each move, and hands back the lines that its box met.
 */
import { computed, shallowRef, type Ref } from 'vue'
import type { LabelElement } from '@/core/document/records'
import type { SnapContext, SnapGuide } from '@/core/geometry/snapping'
import { describeGuide } from '@/core/geometry/snapTarget'
import type { Workspace } from './useWorkspace'

export type Snapping = ReturnType<typeof useSnapping>

/** What a moving box may snap to, and the lines on which it lies now. */
export function useSnapping(
  elements: Readonly<Ref<readonly LabelElement[]>>,
  { paperMm, safeMarginMm }: Workspace,
  isEnabled: () => boolean,
) {
  const guides = shallowRef<readonly SnapGuide[]>([])

  function snapContext(excludedIds: readonly string[]): SnapContext {
    const excluded = new Set(excludedIds)
    // The moving elements are left out, or they would snap to their own old places. Hidden ones
    // would attract the box for no visible reason.
    return {
      others: elements.value.filter(({ id, visible }) => visible && !excluded.has(id)),
      canvas: paperMm.value,
      safeMargin: safeMarginMm.value,
      enabled: isEnabled(),
    }
  }

  return {
    guides: computed(() => guides.value),
    snapHit: computed(() => {
      // Only the first guide is described, even when the box lies on several.
      const [first] = guides.value
      return first ? describeGuide(first, paperMm.value, safeMarginMm.value) : null
    }),
    snapContext,
    showGuides: (shown: readonly SnapGuide[]) => void (guides.value = shown),
    clearGuides: () => void (guides.value = []),
  }
}
