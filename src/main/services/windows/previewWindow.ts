/*
 * Keeps at most one preview window and hands out the functions that open it, feed it and end it.
 * The window, its closing guard and the latest snapshot live in one closure, so all of these
 * functions work on the same state. A snapshot is kept and sent on at once, then sent again
 * whenever the page has loaded. Closing without waiting goes through the guard, which also knows
 * whether a job is printing.
 */
import { scene } from '@/config/scene'
import type { PreviewSnapshot } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { sendEvent } from '../requests/sendEvent'
import type { WindowServices } from './windowContract'
import { guardPreviewClosing, type PreviewClosing } from './previewClosing'
import { programWindowOptions } from './programWindow'
import { PREVIEW_WINDOW_RULE } from './windowRules'
import { trackWindowState } from './windowState'

export function createPreviewWindows(services: WindowServices) {
  let previewWindow: ShellWindow | null = null
  let closing: PreviewClosing | null = null
  let latest: PreviewSnapshot | null = null

  // A destroyed window counts as none, even before `closed` has cleared the variable.
  const getPreviewWindow = () => (previewWindow?.isDestroyed() ? null : previewWindow)

  function openPreviewWindow() {
    const open = getPreviewWindow()
    if (open) {
      if (open.isMinimized()) open.restore()
      open.focus()
      return open
    }
    const window = services.shell.openWindow({
      ...programWindowOptions('preview', PREVIEW_WINDOW_RULE, services),
      title: scene.preview.windowTitle(0, 0),
      titleFromPage: true,
    })
    previewWindow = window
    trackWindowState('preview', window, services)
    closing = guardPreviewClosing(window)
    // Left open, the dead window would be the one that the next preview brings to the front.
    window.on('pageGone', (details) => {
      services.log.error('预览窗口的界面进程已退出', details)
      window.destroy()
    })
    // Again after a reload: the page starts without data each time.
    window.on('loaded', () => {
      if (latest) sendEvent(window, 'window:onDataChanged', latest)
    })
    // The comparison keeps a late `closed` of an older window from clearing the reference to its
    // successor.
    window.once('closed', () => {
      if (previewWindow === window) previewWindow = null
    })
    return window
  }

  return {
    openPreviewWindow,
    getPreviewWindow,
    closePreviewWindow() {
      if (getPreviewWindow()) closing?.closeNow()
    },
    async endPreviewJob() {
      const window = getPreviewWindow()
      if (!window || !closing?.isPrinting()) return
      // The listener is in place before `close()` is called, so a window that closes at once is
      // not missed and the wait ends.
      const closed = new Promise<void>((resolve) => void window.once('closed', resolve))
      window.close()
      await closed
    },
    setPreviewPrinting: (isPrinting: boolean) => closing?.setPrinting(isPrinting),
    cachePreviewData(snapshot: PreviewSnapshot) {
      latest = snapshot
      sendEvent(getPreviewWindow(), 'window:onDataChanged', snapshot)
    },
  }
}
