import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import type { SessionInfo } from '@contract/index'
import type { LogService } from '@main/services/log/logService'
import type { ApiTransport } from '../http/apiTransport'
import type { NetworkGate } from '../http/networkGate'
import type { Timing } from '../http/timing'
import type { IncomingChanges, OpenSharedRevision } from '../sync/syncOptions'
import type { AccountFilesOf } from './accountFiles'
import type { AccountRuntime } from './accountRuntime'
import type { AccountStore } from './accountStore'

/** What the cloud client lends to every account, and how the account reports back. */
export interface AccountRuntimeHost extends Timing {
  transport: ApiTransport
  accounts: AccountStore
  filesOf: AccountFilesOf
  gate: NetworkGate
  deviceHash: () => Promise<string>
  log: Pick<LogService, 'info' | 'warn' | 'error'>
  stateChanged: () => void
  taskEvent: (runtime: AccountRuntime, event: CloudTaskEvent) => void
  sharedEvent: (runtime: AccountRuntime, event: CloudSharedTemplateEvent) => void
  /** The shared template that is open in the main window, when it is this account's. */
  activeShared: (runtime: AccountRuntime) => OpenSharedRevision | null
  /** Awaited before anything that the feed says takes effect. */
  beforeChanges: (runtime: AccountRuntime, changes: IncomingChanges) => Promise<void>
  /** Awaited before the account is known to need a new login. */
  beforeLoss: (runtime: AccountRuntime) => Promise<void>
  sessionObserved: (runtime: AccountRuntime, session: SessionInfo) => void
  /** An administrator has sent the account off this computer. */
  accountRevoked: (runtime: AccountRuntime, code: CloudErrorCode) => Promise<void>
}
