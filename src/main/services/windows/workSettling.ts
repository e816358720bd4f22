import { sendEvent } from '../requests/sendEvent'
import { waitAtMost } from '../waitAtMost'
import type { MainPageTasks } from './mainPageTasks'
import type { AppWindows } from './windowContract'

/** A page that hangs must not keep alive what has been withdrawn. */
const SETTLE_LIMIT_MS = 5000

/** The one step before a change that nobody can refuse. */
export function createWorkSettling(
  { endPreviewJob }: Pick<AppWindows, 'endPreviewJob'>,
  { give }: MainPageTasks,
): Pick<AppWindows, 'settleWork'> {
  /** By whether the jobs end too: whoever asks for the same waits for the same answer. */
  const flights = new Map<boolean, Promise<void>>()

  const settleMainPage = (endsJobs: boolean) =>
    give((window, id) => sendEvent(window, 'window:settleRequested', { id, endsJobs }))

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
  }
}
