/** F10 stays: it opens context menus by keyboard. */
const FUNCTION_KEYS = ['F1', 'F3', 'F5', 'F6', 'F7', 'F11']
const ZOOM_KEYS = '+=-_0'
const ZOOM_CODES = ['Equal', 'Minus', 'Digit0']
const HISTORY_KEYS = ['ArrowLeft', 'ArrowRight', 'Home']

/** Editing, the clipboard and closing the window; with Shift, redo and pasting plain text. */
const USER_LETTERS = { plain: 'acxvzyw', withShift: 'zv' }
/** Hiding, minimising and quitting belong to the system there. */
const MAC_LETTERS = 'hmq'
const DEVELOPER_LETTERS = 'ijc'

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>
interface KeyRules {
  isMac: boolean
  developerTools: boolean
}

/**
 * What a page does not stop, the browser behind the window does: it reloads, opens its history or
 * offers to inspect the program. The page itself still sees every key and every right click.
 */
export function stopBrowserKeys({ developerTools }: Pick<KeyRules, 'developerTools'>): void {
  const rules = { developerTools, isMac: navigator.platform.startsWith('Mac') }
  const stopKey = (event: KeyboardEvent) => {
    const stopsLoading = event.key === 'Escape' && document.readyState !== 'complete'
    if (stopsLoading || isBrowserKey(event, rules)) event.preventDefault()
  }
  window.addEventListener('keydown', stopKey, { capture: true })
  window.addEventListener('contextmenu', (event) => event.preventDefault(), { capture: true })
}

export function isBrowserKey(press: KeyPress, rules: KeyRules): boolean {
  if (isDeveloperKey(press, rules)) return !rules.developerTools
  if (FUNCTION_KEYS.includes(press.key) || /^(Browser|Zoom)/.test(press.key)) return true
  // Ctrl and Alt together type characters on many keyboards.
  if (press.altKey) return !rules.isMac && !press.ctrlKey && HISTORY_KEYS.includes(press.key)
  const isCommand = rules.isMac ? press.metaKey : press.ctrlKey
  // The browser's list of processes, and the clearing of everything that pages have stored.
  if (press.shiftKey && press.key === 'Escape') return true
  if (press.shiftKey && press.key === 'Delete') return isCommand
  // By their place too: other keyboards have other characters on the keys that zoom.
  if (isOneOf(press.key, ZOOM_KEYS) || ZOOM_CODES.includes(press.code)) return isCommand
  return isCommand && /^[a-z,]$/i.test(press.key) && !isUserLetter(press, rules)
}

function isDeveloperKey(press: KeyPress, { isMac }: KeyRules): boolean {
  const isCommand = isMac ? press.metaKey && press.altKey : press.ctrlKey && press.shiftKey
  return press.key === 'F12' || (isCommand && isOneOf(press.key, DEVELOPER_LETTERS))
}

function isUserLetter({ key, shiftKey }: KeyPress, { isMac }: KeyRules): boolean {
  if (shiftKey) return isOneOf(key, USER_LETTERS.withShift)
  return isOneOf(key, USER_LETTERS.plain) || (isMac && isOneOf(key, MAC_LETTERS))
}

function isOneOf(key: string, letters: string): boolean {
  return key.length === 1 && letters.includes(key.toLowerCase())
}
