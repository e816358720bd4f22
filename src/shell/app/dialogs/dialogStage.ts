import type { ShellWindow } from '../../desktopShell'
import { nativeWindows, waitForWindow } from '../../native/nativeWindows'
import type { WindowHandle } from '../../native/windowSystem'
import type { DialogHost } from '../hosts'
import type { DialogStage } from './dialogKit'

/** Where its window is out of our sight, a command that ends sooner has asked nobody. */
const FASTEST_ANSWER_MS = 500

/** A dialog without an owner blocks nothing, but must not get lost behind a window either. */
export function createStage(
  host: DialogHost,
  owner: ShellWindow | null,
  signal: AbortSignal,
): DialogStage {
  const below = owner ?? host.frontWindow()

  async function raise(finding: () => Promise<WindowHandle | null | undefined>) {
    // First: it may have the same title as its dialog.
    const belowHandle = below && (await host.nativeHandleOf(below))
    const handle = await finding()
    if (!handle || !belowHandle) return
    nativeWindows()?.keepAbove(handle, belowHandle, { isModal: owner !== null })
  }

  return {
    signal,
    raiseWindow: (window) => void raise(() => host.nativeHandleOf(window)),
    raiseCommand(pid) {
      const startedAt = Date.now()
      if (!nativeWindows()) return () => Date.now() - startedAt > FASTEST_ANSWER_MS
      let hasAppeared = false
      const appearing = waitForWindow(pid, ([first]) => first, signal).then((window) => {
        hasAppeared = window !== null
        return window?.handle
      })
      void raise(() => appearing)
      return () => hasAppeared
    },
  }
}
