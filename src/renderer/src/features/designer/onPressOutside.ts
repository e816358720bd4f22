import { onScopeDispose } from 'vue'

/** For a popup that closes at a press elsewhere in the window, while its component lives. */
export function onPressOutside(area: () => Element | null, close: () => void): void {
  function onPress({ target }: PointerEvent): void {
    if (!(target instanceof Node && area()?.contains(target))) close()
  }
  // In the capture phase, since what was pressed may stop the event.
  window.addEventListener('pointerdown', onPress, true)
  onScopeDispose(() => window.removeEventListener('pointerdown', onPress, true))
}
