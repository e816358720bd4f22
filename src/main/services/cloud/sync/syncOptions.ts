import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import type {
  DistributionPackageManifest,
  SessionInfo,
  SyncChangesResponse,
  TaskPackageManifest,
} from '@contract/index'
import type { LogService } from '@main/services/log/logService'
import type { AccountFiles } from '../accounts/accountFiles'
import type { NetworkGate } from '../http/networkGate'
import type { Timing } from '../http/timing'
import type { Uploader } from '../queue/printQueue'
import type { SyncFile } from './syncFile'

export const SYNC_PAGE_LIMIT = 200

/** All but `download` speak for the account. */
export interface SyncTransport {
  syncChanges: (cursor: string | null) => Promise<SyncChangesResponse>
  taskPackage: (taskId: string, revision: number) => Promise<TaskPackageManifest>
  distributionPackage: (id: string, revision: number) => Promise<DistributionPackageManifest>
  download: (url: string, size: number) => Promise<Buffer>
  uploadPrintRecords: Uploader
}

export interface OpenSharedRevision {
  distributionId: string
  revision: number
}

/** What the service says now, before anything of it counts here. */
export interface IncomingChanges extends Pick<SyncFile, 'tasks' | 'distributions'> {
  session: SessionInfo
}

export interface SyncEngineOptions extends Timing {
  teamId: string
  userId: string
  files: AccountFiles
  transport: SyncTransport
  gate: NetworkGate
  log: Pick<LogService, 'warn'>
  /** Awaited before each page of a pull is saved. */
  beforeChanges: (changes: IncomingChanges) => Promise<void>
  /** Gets the session of the last page of every pull. */
  onSession: (session: SessionInfo) => Promise<void>
  onStatus: () => void
  onTaskEvent: (event: CloudTaskEvent) => void
  onSharedEvent: (event: CloudSharedTemplateEvent) => void
  activeShared: () => OpenSharedRevision | null
}
