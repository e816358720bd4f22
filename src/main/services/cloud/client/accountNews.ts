import type { EventEmitter } from 'node:events'
import type {
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudState,
  CloudTaskEvent,
} from '@bridge/cloud/cloudState'
import { addUnseen, applySessionSummary } from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { AccountRuntimeHost } from '../accounts/accountRuntimeHost'
import type { ClientContext } from './cloudClientDeps'

const UNSEEN_SHARED_EVENTS: CloudSharedTemplateEvent['kind'][] = ['received', 'revised', 'enabled']

type AccountNews = Pick<
  AccountRuntimeHost,
  'taskEvent' | 'sharedEvent' | 'activeShared' | 'sessionObserved'
>

/** The current account's news goes to the pages; that of the others waits as unseen. */
export function createAccountNews(
  { kept, content, emitState }: ClientContext,
  events: EventEmitter<ClientEvents>,
): AccountNews {
  function noteUnseen(
    { accountKey }: AccountRuntime,
    list: 'unseenTaskIds' | 'unseenSharedTemplateIds',
    id: string,
  ) {
    const entry = kept.entry(accountKey)
    if (!entry || !addUnseen(entry[list], id)) return
    void kept.saveIndex()
    emitState()
  }

  return {
    taskEvent(runtime, event) {
      if (kept.isCurrent(runtime.accountKey)) events.emit('task', event)
      else noteUnseen(runtime, 'unseenTaskIds', event.taskId)
    },
    sharedEvent(runtime, event) {
      if (kept.isCurrent(runtime.accountKey)) {
        events.emit('shared', event)
        emitState()
      } else if (UNSEEN_SHARED_EVENTS.includes(event.kind)) {
        noteUnseen(runtime, 'unseenSharedTemplateIds', event.distributionId)
      }
    },
    activeShared(runtime) {
      const open = content.of(runtime)
      return open?.kind === 'shared' ? open : null
    },
    sessionObserved({ accountKey, loginName }, session) {
      const entry = kept.entry(accountKey)
      if (entry && applySessionSummary(entry, loginName, session)) void kept.saveIndex()
    },
  }
}

export interface ClientEvents {
  state: [CloudState]
  task: [CloudTaskEvent]
  shared: [CloudSharedTemplateEvent]
  identity: [CloudIdentityChange]
}
