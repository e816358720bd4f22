/*
 * Makes a fresh cloud state for a computer on which no account is known: only the mode comes from
 * the caller, and the printer policy still allows editing quantities and exporting.
 */
import { ACCOUNT_LIMIT, type CloudState } from '@bridge/cloud/cloudState'

export function stateWithoutAccounts(mode: CloudState['mode']): CloudState {
  return {
    mode,
    connection: 'logged_out',
    session: null,
    rememberedLoginName: null,
    lastSyncedAt: null,
    pendingRecords: 0,
    lastError: null,
    printerPolicy: { isPrinterMode: false, canEditQty: true, canExport: true },
    permissions: null,
    sharedTemplatesUnseen: 0,
    identity: { kind: 'none' },
    accounts: [],
    localAvailable: false,
    accountLimit: ACCOUNT_LIMIT,
    pendingRecordsTotal: 0,
  }
}
