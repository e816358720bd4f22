import { onScopeDispose } from 'vue'
import { isTypingTarget } from '@/core/typingTarget'

const PANES = '[data-role="designer-pane"], [data-role="sheet-grid"]'

/**
 * A click beside the panes has the keyboard only as long as it lasts. It would keep it otherwise:
 * Delete would clear cells instead of the label's element, and the next number would go nowhere.
 */
export function useLentKeyboard(): void {
  let lender: HTMLElement | null = null

  function onPress({ target }: MouseEvent): void {
    const focused = document.activeElement
    const isLent = focused instanceof HTMLElement && isInPane(focused) && !isInPane(target)
    lender = isLent ? focused : null
  }

  /** Before the button answers: a dialog that it opens gives the keyboard back to where it was. */
  function onClick({ target }: MouseEvent): void {
    if (!isTypingTarget(target) && !keepsKeyboard(target)) lender?.focus({ preventScroll: true })
    lender = null
  }

  window.addEventListener('mousedown', onPress, true)
  window.addEventListener('click', onClick, true)
  onScopeDispose(() => {
    window.removeEventListener('mousedown', onPress, true)
    window.removeEventListener('click', onClick, true)
  })
}

function isInPane(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(PANES) !== null
}

/** Texts to be marked, and lists that open with the click. */
function keepsKeyboard(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('.is-selectable, .x-select') !== null
}
