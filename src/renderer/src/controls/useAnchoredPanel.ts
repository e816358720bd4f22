import { onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { clamp } from '@/core/clamp'
import { borrowKeyboard } from './keyboard'

const PANEL_OFFSET_PX = 4
const EDGE_PX = 8

/** Keeps a floating panel below its anchor and inside the window, and tells of a press elsewhere. */
export function useAnchoredPanel(
  panel: Readonly<ShallowRef<HTMLElement | null>>,
  anchor: Element,
  onPressOutside: () => void,
) {
  const position = shallowRef(positionNow())

  function positionNow() {
    const { bottom, left } = anchor.getBoundingClientRect()
    const maxLeft = window.innerWidth - (panel.value?.offsetWidth ?? 0) - EDGE_PX
    return { top: `${bottom + PANEL_OFFSET_PX}px`, left: `${clamp(left, EDGE_PX, maxLeft)}px` }
  }

  function place(): void {
    position.value = positionNow()
  }

  function onPress(event: Event): void {
    const isInside = event.composedPath().some((node) => node === anchor || node === panel.value)
    if (!isInside) onPressOutside()
  }

  borrowKeyboard()
  window.addEventListener('resize', place)
  document.addEventListener('pointerdown', onPress, true)
  onScopeDispose(() => {
    window.removeEventListener('resize', place)
    document.removeEventListener('pointerdown', onPress, true)
  })
  onMounted(() => {
    place()
    panel.value?.focus()
  })
  return position
}
