import type { CopyShortcut } from '../../desktopShell'

const INPUTS_WITHOUT_TEXT = [
  'checkbox',
  'radio',
  'button',
  'submit',
  'reset',
  'file',
  'range',
  'color',
  'image',
  'hidden',
]

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/**
 * Returns the switch. While it is on, the page sees neither the keys that copy nor the clipboard
 * event that they would fire, except where the user is typing.
 */
export function createCopyKeyGuard(stopped: (shortcut: CopyShortcut) => void) {
  let isOn = false
  function stopKey(event: KeyboardEvent) {
    const shortcut = isOn && copyShortcutOf(event)
    if (!shortcut || isEditable(document.activeElement)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    stopped(shortcut)
  }
  window.addEventListener('keydown', stopKey, { capture: true })
  return (isGuarded: boolean) => void (isOn = isGuarded)
}

function copyShortcutOf(press: KeyPress): CopyShortcut | null {
  if (press.altKey) return null
  const key = press.key.toLowerCase()
  const isCommand = press.ctrlKey || press.metaKey
  if (press.shiftKey) return !isCommand && key === 'delete' ? 'cut' : null
  if (!isCommand) return null
  if (key === 'c' || key === 'insert') return 'copy'
  return key === 'x' ? 'cut' : null
}

function isEditable(element: Element | null): boolean {
  if (element instanceof HTMLTextAreaElement) return !element.readOnly
  if (element instanceof HTMLInputElement) {
    // A field that only waits for the first key stands for the cells around it.
    if (element.hasAttribute('data-awaits-typing')) return false
    return !element.readOnly && !INPUTS_WITHOUT_TEXT.includes(element.type)
  }
  return element instanceof HTMLElement && element.isContentEditable
}
