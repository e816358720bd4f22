const FIELDS = 'input:not([data-awaits-typing]), textarea, select'
/** Our lists are no `select` elements, and their keys and presses land on parts inside them. */
const LIST_BOX = '.x-select'

/**
 * Whether keys pressed there are text, so that no shortcut may take them. A field marked as awaiting
 * it has the keyboard for the input method's sake: its other keys are commands.
 */
export function isTypingTarget(target: EventTarget | null): boolean {
  // Outside a page there are no elements.
  if (typeof Element === 'undefined' || !(target instanceof Element)) return false
  const isEditable = target instanceof HTMLElement && target.isContentEditable
  return isEditable || target.matches(FIELDS) || target.closest(LIST_BOX) !== null
}
