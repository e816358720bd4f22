import type { Directive } from 'vue'

const TAB_STOPS = 'a[href], button, input, textarea, [tabindex="0"]'

/** Whether a dialog covers the window: nothing behind it may change then. */
export function isModalOpen(): boolean {
  return document.querySelector('[aria-modal="true"]') !== null
}

/** The dialog that lies over all others. */
export function topDialog(): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>('[aria-modal="true"]')].at(-1)
}

/** Gives a new dialog the focus, so that Escape works at once; answers whether it took it. */
export function focusDialog(dialog: HTMLElement, focused: Element | null): boolean {
  if (dialog.contains(focused)) return false
  if (!dialog.hasAttribute('tabindex')) {
    dialog.tabIndex = -1
    dialog.style.outline = 'none'
  }
  dialog.focus({ preventScroll: true })
  return true
}

/** Belongs on a dialog's outermost focusable element. */
export const vDialogFocus: Directive<HTMLElement> = {
  mounted: (dialog) => {
    focusDialog(dialog, document.activeElement)
  },
}

/** Tab goes round within the dialog: a button behind the mask must not answer to Enter. */
export function keepTabInside(dialog: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const stops = [...dialog.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(
    (stop) => !stop.matches(':disabled, [tabindex="-1"]') && stop.checkVisibility(),
  )
  const [first, last] = event.shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)]
  const focused = document.activeElement
  if (focused !== last && !(event.shiftKey && focused === dialog)) return
  event.preventDefault()
  first?.focus()
}
