import type { ShellWindow } from '@shell/desktopShell'
import type { AppWindows } from '../windows/windowContract'
import { sendEvent } from './sendEvent'
import type { KnownWindows } from './senderRules'

/** Tells the main window while a job is being printed from the preview window. */
export interface PreviewPrintWatch {
  /** Runs one print request. The job goes on after it, until the preview window reports its end. */
  observePreviewPrint: <T>(window: ShellWindow, submit: () => Promise<T>) => Promise<T>
  finishPreviewPrinting: (window: ShellWindow) => void
}

export function createPreviewPrintWatch(
  windows: KnownWindows & Pick<AppWindows, 'setPreviewPrinting'>,
): PreviewPrintWatch {
  let observed: { window: ShellWindow; finish: () => void } | null = null

  function begin(window: ShellWindow): void {
    const finish = () => finishPreviewPrinting(window)
    observed = { window, finish }
    window.on('closed', finish)
    window.on('pageGone', finish)
    tell(true)
  }

  function tell(isPrinting: boolean): void {
    windows.setPreviewPrinting(isPrinting)
    sendEvent(windows.getMainWindow(), 'preview:onPrintingChanged', isPrinting)
  }

  function finishPreviewPrinting(window: ShellWindow): void {
    if (observed?.window !== window) return
    window.off('closed', observed.finish)
    window.off('pageGone', observed.finish)
    observed = null
    tell(false)
  }

  return {
    finishPreviewPrinting,
    async observePreviewPrint(window, submit) {
      if (window !== windows.getPreviewWindow() || observed?.window === window) return submit()
      begin(window)
      try {
        return await submit()
      } catch (error) {
        finishPreviewPrinting(window)
        throw error
      }
    },
  }
}
