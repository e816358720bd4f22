import type { ShellWindow } from '@shell/desktopShell'
import { sendEvent } from '../requests/sendEvent'

export type PreviewClosing = ReturnType<typeof guardPreviewClosing>

/**
 * Only the preview's page knows what its job has sent. Closed in mid-job, it would leave printed
 * labels without a record, so the user's close is handed to the page, which stops, reports and then
 * closes the window itself.
 */
export function guardPreviewClosing(window: ShellWindow) {
  let isPrinting = false
  let isHung = false
  let close: 'none' | 'asked' | 'ordered' = 'none'

  window.on('closing', (attempt) => {
    if (!isPrinting || isHung || close === 'ordered') return
    attempt.refuse()
    close = 'asked'
    sendEvent(window, 'window:closeRequested', undefined)
  })
  window.on('responsive', () => (isHung = false))
  window.on('unresponsive', () => {
    isHung = true
    if (close === 'asked') window.destroy()
  })

  return {
    isPrinting: () => isPrinting,
    setPrinting: (next: boolean) => void (isPrinting = next),
    closeNow(): void {
      close = 'ordered'
      window.close()
    },
  }
}
