import { sendEvent } from '../requests/sendEvent'
import { waitAtMost } from '../waitAtMost'
import type { MainPageTasks } from './mainPageTasks'
import type { AppWindows } from './windowContract'

/** A busy computer packs a large sheet for many seconds. Whoever waits longer should read why. */
const UPDATE_LIMIT_MS = 30_000

export function createPreviewUpdating({ give }: MainPageTasks): Pick<AppWindows, 'updatePreview'> {
  return {
    async updatePreview() {
      let isUpdated = false
      const updating = give((window, id) => sendEvent(window, 'preview:onUpdateWanted', id))
      await waitAtMost(
        UPDATE_LIMIT_MS,
        updating.then((isDone) => (isUpdated = isDone)),
      )
      return isUpdated
    },
  }
}
