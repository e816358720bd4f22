import type { CloudState } from '@bridge/cloud/cloudState'
import type { PermissionCode, UserRole } from '@contract/index'

export function signedIn(role: UserRole, codes: PermissionCode[], more: Partial<CloudState> = {}) {
  const state: CloudState = {
    mode: 'live',
    connection: 'online',
    session: {
      user: { id: 'u', loginName: 'li', displayName: '李', role, mustChangePassword: false },
      team: { id: 't', code: 'team', name: '团队' },
      printPoint: null,
      serverTime: '2026-03-01T10:00:00.000Z',
    },
    rememberedLoginName: null,
    lastSyncedAt: null,
    pendingRecords: 0,
    lastError: null,
    printerPolicy: { isPrinterMode: false, canEditQty: true, canExport: true },
    permissions: { version: 1, codes, scopeMode: 'all', presetName: '预设', isSuperAdmin: false },
    sharedTemplatesUnseen: 0,
    identity: { kind: 'account', accountKey: 'key' },
    accounts: [],
    localAvailable: true,
    accountLimit: 5,
    pendingRecordsTotal: 0,
  }
  return { ...state, ...more }
}
