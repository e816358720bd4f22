/** Nobody types into a tick. Those of an open panel keep their keys from what lies behind it. */
const TICK = '[type="checkbox"]:not(.x-popup *)'
/** Once closed, a list has nothing to say to Ctrl+Z or Delete. */
const OPEN_LIST = '[role="combobox"][aria-expanded="true"]'
const FIELDS = `input:not([data-awaits-typing], ${TICK}), textarea, ${OPEN_LIST}`

/**
 * Whether keys pressed there are text, so that no shortcut may take them. A field marked as awaiting
 * it has the keyboard for the input method's sake: its other keys are commands.
 */
export function isTypingTarget(target: EventTarget | null): boolean {
  // Outside a page there are no elements.
  if (typeof Element === 'undefined' || !(target instanceof Element)) return false
  const isEditable = target instanceof HTMLElement && target.isContentEditable
  return isEditable || target.matches(FIELDS)
}
