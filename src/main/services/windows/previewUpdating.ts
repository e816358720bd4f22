import { isConcernList } from '@bridge/checks/plannedStart'
import type { PreviewUpdateFailure, ShownConcern } from '@bridge/records'
import { sendEvent } from '../requests/sendEvent'
import { waitAtMost } from '../waitAtMost'
import type { MainPageTasks } from './mainPageTasks'
import type { AppWindows } from './windowContract'

/** A busy computer packs a large sheet for many seconds. Whoever waits longer should read why. */
const UPDATE_LIMIT_MS = 30_000

/** What the main window's page does for a start in the preview window. */
export function createPreviewUpdating({
  ask,
}: MainPageTasks): Pick<AppWindows, 'updatePreview' | 'findConcerns'> {
  return {
    async updatePreview() {
      let failure: PreviewUpdateFailure | null = 'mainWindowSilent'
      const updating = ask((window, id) => sendEvent(window, 'preview:onUpdateWanted', id))
      await waitAtMost(
        UPDATE_LIMIT_MS,
        updating.then(({ isDone, answer }) => {
          if (isDone) failure = answer === 'mainWindowAsking' ? answer : null
        }),
      )
      return failure
    },
    async findConcerns(start) {
      let concerns: readonly ShownConcern[] | null = null
      const finding = ask((window, id) =>
        sendEvent(window, 'preview:onConcernsWanted', { id, start }),
      )
      await waitAtMost(
        UPDATE_LIMIT_MS,
        finding.then(({ answer }) => (concerns = isConcernList(answer) ? answer : null)),
      )
      return concerns
    },
  }
}
