import type { RequestSender, ShellWindow } from '@shell/desktopShell'
import type { AppWindows } from '../windows/windowContract'

/** Only the top frame of a window counts as that window. The asserts throw for all others. */
export interface SenderRules {
  assertMainSender: (sender: RequestSender) => void
  assertMainOrPreview: (sender: RequestSender, refusal?: string) => void
  isPreview: (sender: RequestSender) => boolean
}

export function createSenderRules(
  windows: Pick<AppWindows, 'getMainWindow' | 'getPreviewWindow'>,
): SenderRules {
  const isMain = (sender: RequestSender) => isTopFrameOf(sender, windows.getMainWindow())
  const isPreview = (sender: RequestSender) => isTopFrameOf(sender, windows.getPreviewWindow())

  return {
    assertMainSender(sender) {
      if (!isMain(sender)) throw new Error('仅主窗口可操作工程生命周期')
    },
    assertMainOrPreview(sender, refusal = '仅主窗口与预览窗口可使用此功能') {
      if (!isMain(sender) && !isPreview(sender)) throw new Error(refusal)
    },
    isPreview,
  }
}

function isTopFrameOf(sender: RequestSender, window: ShellWindow | null): boolean {
  return sender.isTopFrame && sender.window === window
}
