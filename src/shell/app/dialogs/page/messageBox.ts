/*
 * Draws a message with its buttons, each of which answers its own position in `options.buttons`.
 */
import type { MessageBoxOptions } from '@shell/desktopShell'
import type { AskShell } from './dialogPage'
import { make } from './drawing'

export function drawMessageBox(options: MessageBoxOptions, ask: AskShell) {
  const buttons = options.buttons.map((textContent, position) =>
    make('button', { textContent, onclick: () => void ask('dialog:answer', position) }),
  )
  // Texts are set as `textContent`, so markup in a message appears as written.
  document.body.append(
    make('main', {}, make('p', { textContent: options.message, className: 'message' })),
    make('footer', {}, ...buttons),
  )
  if (options.detail) {
    document.querySelector('main')?.append(make('p', { textContent: options.detail }))
  }
  // An element takes the focus only once it is in the document, so this comes last.
  buttons[options.defaultButton]?.focus()
}
