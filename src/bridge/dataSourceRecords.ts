import type { ProductRow } from '@/core/productData/productColumns'

/** What the main process and the main window say to each other of the online product data. */

export type DataSourceErrorCode =
  | 'NOT_CONFIGURED'
  | 'NOT_LOGGED_IN'
  | 'NOT_OFFICE_NETWORK'
  | 'FORBIDDEN'
  | 'OFFLINE'
  | 'RATE_LIMITED'
  | 'SERVER_ERROR'
  | 'BAD_RESPONSE'
  | 'LOGIN_CANCELLED'
  | 'LOGIN_TIMEOUT'
  | 'STORAGE_FAILED'
  | 'CANCELLED'

export interface DataSourceFailure {
  code: DataSourceErrorCode
  /** A sentence that the user reads as it is. */
  message: string
}

export interface DataSourceProgress {
  /** Rows received so far, deleted ones included. */
  done: number
  total: number | null
}

export interface DataSourceStatus {
  enabled: boolean
  login: 'logged_in' | 'logged_out'
  /** The office network is the only credential. */
  noLogin?: true
  sync: 'syncing' | 'idle'
  progress: DataSourceProgress | null
  lastSyncedAt: string | null
  dataVersion: string | null
  rowCount: number
  latestUpdatedAt: string | null
  /** What the source changed before this time is all here; null: unknown. */
  dataTime: string | null
  lastError: DataSourceFailure | null
  offline: boolean
}

export interface ProductQuery {
  styleNo?: string
  skus?: string[]
  search?: string
  offset?: number
  limit?: number
  /** Only what the last sync with changes brought. */
  recent?: true
}

export interface ProductQueryResult {
  rows: ProductRow[]
  /** All matches, also those outside the window. */
  total: number
}

export interface ProductSyncSummary {
  added: number
  modified: number
  removed: number
  rowCount: number
  dataVersion: string | null
}

type Result<Success> = ({ ok: true } & Success) | { ok: false; failure: DataSourceFailure }

export type DataSourceLoginResult = Result<unknown>
export type DataSourceSyncResult = Result<{ summary: ProductSyncSummary; skipped: boolean }>
export type DataSourceCheckResult = Result<{ hasUpdate: boolean; remoteVersion: string }>
