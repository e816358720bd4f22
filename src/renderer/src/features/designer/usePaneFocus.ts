import { inject, nextTick, onMounted, provide, type InjectionKey, type Ref } from 'vue'
import { isTypingTarget } from '@/core/typingTarget'

/** It closes with Escape, which has to reach it. */
const MORE_MENU = '[data-role="toolbar-more"], [data-role="toolbar-more-menu"]'

const KEYS_BACK: InjectionKey<() => void> = Symbol('keysBack')

/** For a list of the pane to call once it has closed: it would take the next arrow from the canvas. */
export function useKeysBack(): () => void {
  return inject(KEYS_BACK, () => {})
}

/** A button answers its own keys, and a list has answered those that open it or choose. */
export function isControlKey({ key, target, defaultPrevented }: KeyboardEvent): boolean {
  const isButtonKey = (key === ' ' || key === 'Enter') && target instanceof HTMLButtonElement
  return isButtonKey || defaultPrevented
}

export function isInWorkspace(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[data-role="canvas-workspace"]') !== null
}

/** The designer has the keys only while the focus is inside its pane; otherwise the sheet has them. */
export function usePaneFocus(pane: Readonly<Ref<HTMLElement | null>>) {
  const focusPane = () => pane.value?.focus({ preventScroll: true })

  provide(KEYS_BACK, async () => {
    // The list first takes the focus back to itself.
    await nextTick()
    if (pane.value?.contains(document.activeElement)) focusPane()
  })

  // Not from a user who has gone on to a cell or a dialog while the pane's script was on its way.
  onMounted(() => document.activeElement?.contains(pane.value) && focusPane())

  function onPress({ target }: MouseEvent): void {
    if (isTypingTarget(target)) return
    const hasFocus = pane.value?.contains(document.activeElement)
    if (!hasFocus || isInWorkspace(target)) focusPane()
  }

  /**
   * A button that was merely clicked would take the next Space or Enter from the canvas. Before it
   * answers: a dialog that it opens gives the focus back to where it was.
   */
  function leaveButton({ detail: clickCount }: MouseEvent): void {
    const focused = document.activeElement
    // A key clicks without counting.
    if (
      clickCount > 0 &&
      focused?.matches('button, [type="checkbox"]') &&
      !focused.closest(MORE_MENU)
    )
      focusPane()
  }

  /** After a click or a key. A button that goes or turns grey drops the focus to the sheet. */
  async function keepFocus(): Promise<void> {
    await nextTick()
    const focused = document.activeElement
    if (focused === document.body || focused?.matches(':disabled')) focusPane()
  }

  return { focusPane, onPress, leaveButton, keepFocus }
}
