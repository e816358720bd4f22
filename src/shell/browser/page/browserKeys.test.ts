/*
 * Checks which key presses the browser is kept from acting on and which are left alone, under the
 * rules with and without a Mac, and with developer tools allowed.
 */
import { expect, it } from 'vitest'
import { isBrowserKey } from './browserKeys'

/** "Ctrl+Shift+N" as the browser reports it. */
function press(keys: string) {
  const parts = keys.split('+')
  // "Ctrl++" splits into "Ctrl" and two empty strings, so an empty last part stands for the plus
  // key. The code stays empty, so zoom keys are recognised here by their character alone.
  return {
    key: parts.at(-1) || '+',
    code: '',
    ctrlKey: parts.includes('Ctrl'),
    metaKey: parts.includes('Cmd'),
    altKey: parts.includes('Alt'),
    shiftKey: parts.includes('Shift'),
  }
}
const windows = { isMac: false, developerTools: false }
const mac = { isMac: true, developerTools: false }

it.each([
  ['reloading', ['F5', 'Ctrl+r', 'Ctrl+Shift+R'], windows],
  [
    'browser windows',
    [
      'Ctrl+u',
      'Ctrl+j',
      'Ctrl+h',
      'Ctrl+n',
      'Ctrl+Shift+N',
      'Alt+Home',
      'Shift+Escape',
      'Ctrl+Shift+Delete',
    ],
    windows,
  ],
  ['zooming', ['Ctrl++', 'Ctrl+=', 'Ctrl+-', 'Ctrl+0', 'F11'], windows],
  ['a keyboard’s own keys', ['BrowserBack', 'BrowserRefresh', 'BrowserHome'], windows],
  ['developer tools', ['F12', 'Ctrl+Shift+I', 'Ctrl+Shift+C'], windows],
  ['the browser on a Mac', ['Cmd+r', 'Cmd+n', 'Cmd+,', 'Cmd+Alt+i'], mac],
])('%s is stopped', (_, keys, rules) => {
  // Collects the presses that were let through, so that a failure names them.
  expect(keys.filter((key) => !isBrowserKey(press(key), rules))).toEqual([])
})

// "Ctrl+Alt+q" is decided by its Alt key, before its letter is looked at.
it.each([
  ['typing', ['a', '-', '0', 'N', 'Enter', 'Ctrl+Alt+q', 'Process'], windows],
  [
    'the clipboard',
    ['Ctrl+c', 'Ctrl+x', 'Ctrl+v', 'Ctrl+Shift+V', 'Ctrl+Insert', 'Shift+Delete'],
    windows,
  ],
  ['editing', ['Ctrl+a', 'Ctrl+z', 'Ctrl+y', 'Ctrl+Shift+Z', 'Ctrl+ArrowLeft', 'F2'], windows],
  ['the context menu by keyboard', ['Shift+F10', 'ContextMenu'], windows],
  ['a Mac’s own keys', ['Cmd+c', 'Cmd+q', 'Cmd+h', 'Ctrl+a', 'Ctrl+e', 'Alt+ArrowLeft'], mac],
  ['developer tools in development', ['F12', 'Ctrl+Shift+I'], { ...windows, developerTools: true }],
])('%s is left alone', (_, keys, rules) => {
  expect(keys.filter((key) => isBrowserKey(press(key), rules))).toEqual([])
})
