/*
 * Routes what an account's runtime reports, depending on whether that account is the current one.
 * Events of the current account go to the listeners, while those of another account are kept as
 * unseen ids in its index entry, which is saved and shown through a new state. The same object
 * tells a runtime which shared template counts as its active one.
 */
import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import { addUnseen, applySessionSummary } from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { AccountRuntimeHost } from '../accounts/accountRuntimeHost'
import type { Listeners } from '../listeners'
import type { ClientContext } from './cloudClientDeps'

const UNSEEN_SHARED_EVENTS: CloudSharedTemplateEvent['kind'][] = ['received', 'revised', 'enabled']

type AccountNews = Pick<
  AccountRuntimeHost,
  'taskEvent' | 'sharedEvent' | 'activeShared' | 'sessionObserved'
>

/** The current account's news goes to the pages; that of the others waits as unseen. */
export function createAccountNews(
  { kept, content, emitState }: ClientContext,
  events: { task: Listeners<CloudTaskEvent>; shared: Listeners<CloudSharedTemplateEvent> },
): AccountNews {
  function noteUnseen(
    { accountKey }: AccountRuntime,
    list: 'unseenTaskIds' | 'unseenSharedTemplateIds',
    id: string,
  ) {
    const entry = kept.entry(accountKey)
    // Stops when the account has left the index or addUnseen reports no change, so neither a save
    // nor a new state follows.
    if (!entry || !addUnseen(entry[list], id)) return
    void kept.saveIndex()
    emitState()
  }

  return {
    taskEvent(runtime, event) {
      if (kept.isCurrent(runtime.accountKey)) events.task.emit(event)
      else noteUnseen(runtime, 'unseenTaskIds', event.taskId)
    },
    sharedEvent(runtime, event) {
      if (kept.isCurrent(runtime.accountKey)) {
        events.shared.emit(event)
        emitState()
      } else if (UNSEEN_SHARED_EVENTS.includes(event.kind)) {
        // Kinds outside the list above are dropped for an account in the background.
        noteUnseen(runtime, 'unseenSharedTemplateIds', event.distributionId)
      }
    },
    activeShared(runtime) {
      // Null for an account that is not current, which therefore falls through to its last opened
      // file.
      const open = content.of(runtime)
      if (open?.kind === 'shared') return open
      // The next start opens it, and says there what has become of it.
      const lastOpened = kept.entry(runtime.accountKey)?.lastOpenedFile
      return lastOpened ? runtime.files.sharedCache.revisionAt(lastOpened) : null
    },
    sessionObserved({ accountKey, loginName }, session) {
      const entry = kept.entry(accountKey)
      if (entry && applySessionSummary(entry, loginName, session)) void kept.saveIndex()
    },
  }
}
