import { nextTick, onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { shell } from '@/config/designTokens'

/** In the coordinates of the layer that the panel lies in. */
export interface PanelAnchor {
  readonly left: number
  readonly top: number
}

type ElementRef = Readonly<ShallowRef<HTMLElement | null>>

const MARGIN = shell.size.dialogViewportGutter

/** Keeps a panel in the window: its list gives way first, then the panel moves up and left. */
export function usePanelFit(panel: ElementRef, list: ElementRef, anchor: PanelAnchor) {
  const place = shallowRef(anchor)
  /** Null until it is known. */
  const listRoom = shallowRef<number | null>(null)

  async function fit(): Promise<void> {
    place.value = anchor
    listRoom.value = null
    await nextTick()
    if (!panel.value || !list.value) return
    const { top, height } = panel.value.getBoundingClientRect()
    const othersHeight = height - list.value.offsetHeight
    listRoom.value = Math.round(window.innerHeight - top - MARGIN - othersHeight)
    await nextTick()
    moveInside(panel.value)
  }

  function moveInside(element: HTMLElement): void {
    const box = element.getBoundingClientRect()
    const layer = element.offsetParent?.getBoundingClientRect() ?? { left: 0, top: 0 }
    const lift = overhang(box.bottom, window.innerHeight, box.top - layer.top)
    const shift = overhang(box.right, window.innerWidth, box.left - layer.left)
    if (lift === 0 && shift === 0) return
    place.value = { left: Math.round(anchor.left - shift), top: Math.round(anchor.top - lift) }
  }

  onMounted(fit)
  window.addEventListener('resize', fit)
  onScopeDispose(() => window.removeEventListener('resize', fit))

  return { place, listRoom }
}

/** How far a panel has to move back, at most to the start of its layer. */
function overhang(end: number, windowLength: number, room: number): number {
  return Math.min(Math.max(0, end - (windowLength - MARGIN)), Math.max(0, room))
}
