import { nextTick, onMounted, type Ref } from 'vue'
import { isTypingTarget } from '@/core/typingTarget'

export function isInWorkspace(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[data-role="canvas-workspace"]') !== null
}

/** The designer has the keys only while the focus is inside its pane; otherwise the sheet has them. */
export function usePaneFocus(pane: Readonly<Ref<HTMLElement | null>>) {
  const focusPane = () => pane.value?.focus({ preventScroll: true })

  // Not from a user who has gone on to a cell or a dialog while the pane's script was on its way.
  onMounted(() => document.activeElement?.contains(pane.value) && focusPane())

  function onPress({ target }: MouseEvent): void {
    if (isTypingTarget(target)) return
    const hasFocus = pane.value?.contains(document.activeElement)
    if (!hasFocus || isInWorkspace(target)) focusPane()
  }

  /** After a click or a key. A button that goes or turns grey drops the focus to the sheet. */
  async function keepFocus(): Promise<void> {
    await nextTick()
    const focused = document.activeElement
    if (focused === document.body || focused?.matches(':disabled')) focusPane()
  }

  return { focusPane, onPress, keepFocus }
}
