import { nextTick, onMounted, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { shell } from '@/config/designTokens'

/** In the coordinates of the layer that the panel lies in. */
export interface PanelAnchor {
  readonly left: number
  readonly top: number
}

type ElementRef = Readonly<ShallowRef<HTMLElement | null>>

const MARGIN = shell.size.dialogViewportGutter

/**
 * Keeps a panel where it is seen, above the end of its layer: its list gives way first, then the panel
 * moves up and left, also over what lies above a low sheet. Where even that has less room than the
 * panel, the rest gives way too, so that its buttons stay in reach.
 */
export function usePanelFit(panel: ElementRef, list: ElementRef, anchor: PanelAnchor) {
  const place = shallowRef(anchor)
  /** Null until it is known. */
  const room = shallowRef<{ listPx: number; panelPx: number } | null>(null)

  async function fit(): Promise<void> {
    place.value = anchor
    room.value = null
    await nextTick()
    if (!panel.value || !list.value) return
    const { top, height } = panel.value.getBoundingClientRect()
    const othersHeight = height - list.value.offsetHeight
    const limits = limitsOf(panel.value)
    room.value = {
      listPx: Math.floor(limits.bottom - top - othersHeight),
      panelPx: Math.floor(limits.bottom - limits.top),
    }
    await nextTick()
    moveInside(panel.value)
  }

  function moveInside(element: HTMLElement): void {
    const { left, top, right, bottom } = element.getBoundingClientRect()
    const limits = limitsOf(element)
    const lift = overhang(bottom - limits.bottom, top - limits.top)
    const shift = overhang(right - limits.right, left - limits.left)
    if (lift === 0 && shift === 0) return
    place.value = { left: Math.floor(anchor.left - shift), top: Math.floor(anchor.top - lift) }
  }

  onMounted(fit)
  window.addEventListener('resize', fit)
  onScopeDispose(() => window.removeEventListener('resize', fit))

  return { place, room }
}

function limitsOf(element: HTMLElement) {
  const layer = element.offsetParent?.getBoundingClientRect() ?? new DOMRect()
  const view = clippingPart(element)
  return {
    left: layer.left,
    top: Math.max(MARGIN, Math.min(layer.top, view.top)),
    right: window.innerWidth - MARGIN,
    bottom: Math.min(window.innerHeight - MARGIN, layer.bottom, view.bottom),
  }
}

/** The nearest part of the window that cuts its content off. */
function clippingPart(element: HTMLElement): Pick<DOMRect, 'top' | 'bottom'> {
  let part = element.parentElement
  while (part && getComputedStyle(part).overflowY === 'visible') part = part.parentElement
  return part?.getBoundingClientRect() ?? { top: 0, bottom: Infinity }
}

/** How far a panel has to move back, at most to the start of its layer. */
function overhang(excess: number, room: number): number {
  return Math.min(Math.max(0, excess), Math.max(0, room))
}
