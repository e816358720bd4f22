import type { PermissionCode, ScopeMode, SessionInfo, UserRole } from '@contract/index'
import type { CloudErrorCode } from './cloudResult'

/** The most accounts that one computer keeps. */
export const ACCOUNT_LIMIT = 5

/** On whose behalf the program works. "local": accounts are kept, but none of them acts. */
export type CloudIdentity = { kind: 'none' } | SwitchTarget
export type SwitchTarget = { kind: 'local' } | { kind: 'account'; accountKey: string }

type CloudConnection = 'logged_out' | 'online' | 'offline' | 'syncing' | 'needs_login'

/** The main process owns it; the main window keeps a mirror. */
export interface CloudState {
  mode: 'live' | 'mock'
  connection: CloudConnection
  session: SessionInfo | null
  rememberedLoginName: string | null
  lastSyncedAt: string | null
  pendingRecords: number
  lastError: CloudErrorCode | null
  printerPolicy: PrinterPolicy
  permissions: CloudPermissions | null
  sharedTemplatesUnseen: number
  identity: CloudIdentity
  accounts: CloudAccountSummary[]
  localAvailable: boolean
  accountLimit: typeof ACCOUNT_LIMIT
  pendingRecordsTotal: number
}

export interface CloudPermissions {
  version: number
  codes: PermissionCode[]
  scopeMode: ScopeMode
  presetName: string
  isSuperAdmin: boolean
}

export interface CloudAccountSummary {
  accountKey: string
  loginName: string
  displayName: string
  teamName: string
  role: UserRole
  printPointName: string | null
  status: 'ready' | 'needs_login'
  connection: Exclude<CloudConnection, 'logged_out'>
  lastSyncedAt: string | null
  pendingRecords: number
  unseen: { tasks: number; sharedTemplates: number }
}

/** What the current identity may do. The optional members come with open cloud content only. */
export interface PrinterPolicy {
  /** The label design is locked, and files are written only where a print operator may. */
  isPrinterMode: boolean
  canEditQty: boolean
  canExport: boolean
  canEditCells?: boolean
  /** Absent counts as allowed. */
  canPrint?: boolean
  content?:
    | { kind: 'task'; taskId: string; revision: number }
    | { kind: 'shared'; distributionId: string; revision: number }
  block?: PrintBlock | null
}

export type PrintBlock = 'revoked' | 'removed' | 'disabled' | 'permission'

export interface CloudIdentityChange {
  from: CloudIdentity
  to: CloudIdentity
  reason: 'switched' | 'added' | 'replaced' | 'logout' | 'revoked' | 'restored'
}

export interface CloudTaskEvent {
  kind: 'created' | 'revised' | 'revoked'
  taskId: string
  revision: number
}

export interface CloudSharedTemplateEvent {
  kind: 'received' | 'revised' | 'disabled' | 'enabled' | 'removed' | 'limits_changed'
  distributionId: string
  revision: number
}
