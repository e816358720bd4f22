import { computed, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import type { MmPoint, MmRect } from '@/core/geometry/mmRect'

/** What happens between a press and its release. */
export interface Gesture {
  readonly kind: 'pan' | 'draw' | 'marquee' | 'move' | 'resize'
  /** The cursor of the whole page, since the pointer may leave the canvas. */
  readonly cursor?: string
  move(event: MouseEvent): void
  /** Without a release the gesture is thrown away and writes nothing. */
  end(release: MouseEvent | null): void
}

/** What a running gesture shows. The template is written once, at its end. */
export interface GesturePreviews {
  /** The live boxes of the elements that are moved or resized. */
  readonly transformPreview: ShallowRef<ReadonlyMap<string, MmRect>>
  readonly createPreview: ShallowRef<MmRect | null>
  readonly marqueePreview: ShallowRef<MmRect | null>
  /** The corner of the moved or resized box. */
  readonly dragPosition: ShallowRef<MmPoint | null>
  readonly isResizingText: ShallowRef<boolean>
}

export function createGesturePreviews(): GesturePreviews {
  return {
    transformPreview: shallowRef(new Map()),
    createPreview: shallowRef(null),
    marqueePreview: shallowRef(null),
    dragPosition: shallowRef(null),
    isResizingText: shallowRef(false),
  }
}

/** Runs one gesture at a time, and follows the pointer all over the window meanwhile. */
export function useGesture() {
  const running = shallowRef<Gesture | null>(null)
  const handleWindowMouseMove = (event: MouseEvent) => running.value?.move(event)

  function begin(gesture: Gesture): void {
    running.value = gesture
    document.body.style.cursor = gesture.cursor ?? ''
    window.addEventListener('mousemove', handleWindowMouseMove)
    window.addEventListener('mouseup', handleWindowMouseUp)
  }

  function handleWindowMouseUp(release: MouseEvent | null): void {
    const gesture = running.value
    if (!gesture) return
    running.value = null
    document.body.style.cursor = ''
    window.removeEventListener('mousemove', handleWindowMouseMove)
    window.removeEventListener('mouseup', handleWindowMouseUp)
    gesture.end(release)
  }

  const discard = () => handleWindowMouseUp(null)
  onScopeDispose(discard)
  return { kind: computed(() => running.value?.kind ?? null), begin, discard }
}
