import { once } from 'node:events'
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
  /** By whether the jobs end too: whoever asks for the same waits for the same answer. */
  const flights = new Map<boolean, Promise<void>>()
  const waiting = new Map<number, () => void>()
  let lastId = 0

  async function settleMainPage(endsJobs: boolean): Promise<void> {
    const window = getReadyMainWindow()
    if (!window) return
    const id = ++lastId
    const gone = new AbortController()
    const answered = new Promise<void>((resolve) => {
      waiting.set(id, resolve)
      sendEvent(window, 'window:settleRequested', { id, endsJobs })
    })
    const ends = ['pageGone', 'closed'].map((end) => once(window, end, gone))
    await Promise.race([answered, ...ends]).finally(() => gone.abort())
  }

  const settle = (endsJobs: boolean) =>
    Promise.allSettled([settleMainPage(endsJobs), endsJobs && endPreviewJob()])

  return {
    settleWork({ endsJobs }) {
      const flight =
        flights.get(endsJobs) ??
        waitAtMost(SETTLE_LIMIT_MS, settle(endsJobs)).finally(() => flights.delete(endsJobs))
      flights.set(endsJobs, flight)
      return flight
    },
    noteSettled(id) {
      waiting.get(id)?.()
      waiting.delete(id)
    },
  }
}
