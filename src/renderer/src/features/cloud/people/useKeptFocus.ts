import { onMounted, onScopeDispose } from 'vue'

/**
 * A control that is disabled, hidden or removed drops the focus to the page, where Escape is not
 * heard. The dialog holds it meanwhile, and hands it back if the control returns.
 */
export function useKeptFocus(findDialog: () => HTMLElement | null | undefined): void {
  let lastControl: HTMLElement | null = null

  onMounted(() => {
    const dialog = findDialog()
    if (!dialog) return
    dialog.addEventListener('focusin', ({ target }) => {
      if (target instanceof HTMLElement && !isFrame(target)) lastControl = target
    })
    dialog.addEventListener('pointerdown', () => (lastControl = null))
    observer.observe(dialog, {
      subtree: true,
      childList: true,
      attributeFilter: ['disabled', 'hidden'],
    })
  })

  const observer = new MutationObserver(() => {
    const dialog = findDialog()
    const focused = document.activeElement
    if (!dialog || !focused) return
    const isLost = focused === document.body || (dialog.contains(focused) && !isUsable(focused))
    if (!isLost && !(dialog.contains(focused) && isFrame(focused))) return
    if (lastControl && isUsable(lastControl)) lastControl.focus({ preventScroll: true })
    else if (isLost) dialog.focus({ preventScroll: true })
  })
  onScopeDispose(() => observer.disconnect())
}

function isUsable(control: Element): boolean {
  return control.isConnected && !control.matches(':disabled, [hidden], [hidden] *')
}

/** These only hold the focus while no control can. */
function isFrame(element: Element): boolean {
  return element.matches('[role="dialog"], [role="list"]')
}
