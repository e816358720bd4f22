/*
 * Connects the dialog page to the shell: it asks what to show, hands that to the matching drawing
 * function, and passes on `ask` so that the controls can answer for themselves.
 */
import type { PageTransport } from '@shell/pageTransport'
import type { AskShell } from './dialogPage'
import { make } from './drawing'
import { drawFileChooser } from './fileChooser'
import { drawMessageBox } from './messageBox'
import { DIALOG_STYLE } from './pageStyle'

/** Runs as the bridge script of a dialog window and draws the whole dialog. */
export default function installDialog(transport: PageTransport) {
  const ask = ((channel, ...args) => transport.request(channel, args)) as AskShell

  async function draw() {
    // The style goes in before the first wait, so no control appears without it.
    document.head.append(make('style', { textContent: DIALOG_STYLE }))
    const content = await ask('dialog:describe')
    if (content.kind === 'message') drawMessageBox(content.options, ask)
    else drawFileChooser(content, ask)
  }
  document.addEventListener('DOMContentLoaded', draw, { once: true })
  document.addEventListener('keydown', (event) => {
    // Null is no button position and no path, so the shell takes it as cancelling.
    if (event.key === 'Escape') void ask('dialog:answer', null)
  })
}
