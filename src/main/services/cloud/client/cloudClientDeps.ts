import type { DeviceInfo } from '@contract/index'
import type { LogService } from '@main/services/log/logService'
import type { AppWindows } from '@main/services/windows/windowContract'
import type { ShellClipboard, ShellHttp } from '@shell/desktopShell'
import type { AccountFilesOf } from '../accounts/accountFiles'
import type { LegacyLastOpenedFile } from '../accounts/migrateLegacy'
import type { ApiTransport } from '../http/apiTransport'
import type { Timing } from '../http/timing'
import type { SecretCodec } from '../storage/secureFile'
import type { ActiveContent } from './activeContent'
import type { KeptAccounts } from './keptAccounts'

export interface CloudClientDeps extends Timing {
  fetch: ShellHttp['fetch']
  warmUp?: ShellHttp['warmUp']
  dataFolder: string
  appVersion: string
  secretCodec: SecretCodec
  deviceInfo: () => Promise<DeviceInfo>
  deviceHash: () => Promise<string>
  log: Pick<LogService, 'info' | 'warn' | 'error'>
  clipboard: ShellClipboard
  /** Awaited before every change of an account or a right that the pages did not ask for. */
  settleWork: AppWindows['settleWork']
  openFilePath: () => string | null
  legacyLastOpenedFile?: LegacyLastOpenedFile
  /** Whether several accounts of one team may be kept. */
  sameTeamMultiAccount: boolean
}

/** What the subjects of the cloud client share. */
export interface ClientContext extends CloudClientDeps {
  transport: ApiTransport
  kept: KeptAccounts
  content: ActiveContent
  /** Gives the files of any account, also of one that has left. */
  filesOf: AccountFilesOf
  /** The accounts are read from the disk once; nothing here waits for the network. */
  start: () => Promise<void>
  emitState: () => void
  /** No state is sent until the work has ended; then the latest is. */
  holdStates: (work: () => Promise<void>) => Promise<void>
}
