import { sendEvent } from '../requests/sendEvent'
import { waitAtMost } from '../waitAtMost'
import type { AppWindows } from './windowContract'

/** A page that hangs must not keep alive what has been withdrawn. */
const SETTLE_LIMIT_MS = 5000

type SettlingOperations = Pick<AppWindows, 'settleWork' | 'noteSettled'>

/** The one step before a change that nobody can refuse. */
export function createWorkSettling({
  endPreviewJob,
  getReadyMainWindow,
}: Pick<AppWindows, 'endPreviewJob' | 'getReadyMainWindow'>): SettlingOperations {
  let flight: Promise<void> | null = null
  let lastRequest = 0
  let onSettled: (() => void) | null = null

  async function settleMainPage(): Promise<void> {
    const window = getReadyMainWindow()
    if (!window) return
    await new Promise<void>((resolve) => {
      onSettled = resolve
      sendEvent(window, 'window:settleRequested', ++lastRequest)
    })
  }

  const settle = () => Promise.allSettled([settleMainPage(), endPreviewJob()])

  return {
    settleWork: () =>
      (flight ??= waitAtMost(SETTLE_LIMIT_MS, settle()).finally(() => (flight = null))),
    noteSettled(request) {
      // The answer to an earlier request came too late.
      if (request === lastRequest) onSettled?.()
    },
  }
}
