import type { SessionInfo } from '@contract/index'
import type { ACCOUNT_LIMIT, CloudIdentity } from './cloudState'

export interface CloudLoginRequest {
  loginName: string
  password: string
  /** Whether the login name is offered again next time. */
  remember: boolean
  /** False adds the account without making it the current identity. */
  activate?: boolean
  /** The kept account of the same team that this login may replace. */
  replaceAccountKey?: string
}

export interface SignedIn {
  kind: 'ok'
  session: SessionInfo
  accountKey: string
}

export type LoginOutcome =
  SignedIn | { kind: 'password_change_required'; changeTokenExpiresAt: string }

/** What a login under some name would do to the accounts of this computer. */
export type AddAccountCheck =
  | { kind: 'new' }
  | { kind: 'relogin'; accountKey: string }
  | {
      kind: 'replace'
      accountKey: string
      loginName: string
      displayName: string
      pendingRecords: number
    }
  | { kind: 'limit'; limit: typeof ACCOUNT_LIMIT }

export interface IdentitySwitchResult {
  identity: CloudIdentity
  attention: 'relogin' | null
}
