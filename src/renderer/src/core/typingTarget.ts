const FIELDS = 'input:not([data-awaits-typing]), textarea, select'
/** Our own lists are no `select` elements, but their keys choose an entry all the same. */
const LISTS = '.x-select'

/**
 * Whether keys pressed there are text, so that no shortcut may take them. A field marked as awaiting
 * it has the keyboard for the input method's sake: its other keys are commands.
 */
export function isTypingTarget(target: EventTarget | null): boolean {
  // Outside a page there are no elements.
  if (typeof HTMLElement === 'undefined' || !(target instanceof HTMLElement)) return false
  return target.isContentEditable || target.matches(FIELDS) || !!target.closest(LISTS)
}
