import { nextTick, onUnmounted } from 'vue'
import { isTypingTarget } from '@/core/typingTarget'
import { topDialog } from './dialogFocus'

const PANE = '[data-keyboard-pane]'
const LABEL = '[data-keyboard-pane="label"]'
const CELLS = '[data-keyboard-pane="cells"]'
/** They close with Escape, which has to reach them; what shows a progress only has a button. */
const POPUPS = `[role="dialog"], .x-popup:not(:has([role="progressbar"])),
  [data-role="toolbar-more"][aria-expanded="true"]`

/** The pane that shows it, while that was used last. */
let label: HTMLElement | null = null
/** Whoever has it was reached with Tab. */
let isByTab = false

/**
 * The cells or the label have the keyboard, whichever was used last. What was clicked and what closes
 * gives it back. A field keeps it, and so does whatever was reached with Tab.
 */
export function keepKeyboardInPanes(): void {
  window.addEventListener('focusin', ({ target }) => {
    if (target instanceof Element && target.closest(PANE)) label = target.closest(LABEL)
  })
  window.addEventListener('mousedown', () => (isByTab = false), { capture: true })
  window.addEventListener('click', ({ target }) => {
    const isOnText = target instanceof Element && target.closest('.is-selectable') !== null
    if (!isOnText || !isTextMarked()) void giveKeyboardBack()
  })
  window.addEventListener('keydown', ({ key }) => {
    if (key === 'Tab') isByTab = true
    else pickKeyboardUp()
  })
  // A press on a grey button and the mouse's other buttons send no click.
  window.addEventListener('pointerup', ({ pointerType }) => {
    pickKeyboardUp()
    // A finger's press takes the focus away only after that.
    if (pointerType === 'touch') window.addEventListener('focusout', pickUpLater, { once: true })
  })
}

const pickUpLater = () => setTimeout(pickKeyboardUp)

/** What had it was left or taken away. */
function pickKeyboardUp(): void {
  if (document.activeElement === document.body && !isTextMarked()) void giveKeyboardBack()
}

/** For whoever means the label, though the cells were used last. A dialog has the keys until its end. */
export async function turnToLabel(): Promise<void> {
  await nextTick()
  label = document.querySelector<HTMLElement>(LABEL)
  if (!topDialog()) label?.focus({ preventScroll: true })
}

/** Somebody is about to copy it. */
function isTextMarked(): boolean {
  return getSelection()?.type === 'Range'
}

/** Waits until whatever closes is gone. */
export async function giveKeyboardBack(): Promise<void> {
  await nextTick()
  if (mayKeep(document.activeElement)) return
  const cells = document.querySelector<HTMLElement>('[data-awaits-typing]')
  const home = topDialog() ?? (label?.isConnected ? label : cells)
  home?.focus({ preventScroll: true })
}

function mayKeep(focused: Element | null): boolean {
  if (!focused || focused.matches('body, :disabled')) return false
  const dialog = topDialog()
  if (dialog) return dialog.contains(focused)
  return isTypingTarget(focused) || isByTab || focused.closest(POPUPS) !== null
}

/** For what has the keyboard while it is open: a question over a form leaves the user in his field. */
export function borrowKeyboard(): void {
  const lender = document.activeElement
  const isKeeper = mayKeep(lender)
  onUnmounted(() => {
    if (document.activeElement !== document.body) return
    // Whoever has turned to the label meanwhile is done with the cells.
    const isLeft = label?.isConnected && lender?.closest(CELLS)
    if (lender instanceof HTMLElement && !isLeft) lender.focus({ preventScroll: true })
    isByTab &&= isKeeper
    void giveKeyboardBack()
  })
}
