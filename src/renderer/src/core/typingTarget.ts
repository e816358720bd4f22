/** Whether keys pressed there are text, so that no shortcut may take them. */
export function isTypingTarget(target: EventTarget | null): boolean {
  // Outside a page there are no elements.
  if (typeof HTMLElement === 'undefined' || !(target instanceof HTMLElement)) return false
  return target.isContentEditable || target.matches('input, textarea, select')
}
