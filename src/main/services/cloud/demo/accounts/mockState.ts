/*
 * Computes the state that the pages receive from the logged accounts, the identity and the
 * remembered name. refreshState has to run after a change to any of these, since world.state is a
 * detached copy that does not follow them.
 */
import type { CloudState } from '@bridge/cloud/cloudState'
import { permissionsOf } from '@main/services/cloud/client/cloudState'
import { stateWithoutAccounts } from '@main/services/cloud/stateWithoutAccounts'
import { currentAccount, type MockLoggedAccount, type MockWorld } from '../mockWorld'

/** Sends the state also when nothing in it has changed. */
export function refreshState(world: MockWorld): void {
  const account = currentAccount(world)
  const accounts = world.loggedAccounts.map(({ summary }) => summary)
  // Later entries win: the defaults, then the current account's part, then what holds for the
  // whole world. The copy keeps later changes to a summary, such as a raised unseen count, out of
  // a state already sent.
  world.state = structuredClone({
    ...stateWithoutAccounts('mock'),
    ...(account && stateOf(account)),
    rememberedLoginName: world.rememberedLoginName,
    identity: world.identity,
    accounts,
    localAvailable: localAvailable(world),
    pendingRecordsTotal: accounts.reduce((sum, { pendingRecords }) => sum + pendingRecords, 0),
  })
  world.events.state.emit(world.state)
}

/**
 * One logged account with the printer role is enough, even if another account is current.
 */
export function localAvailable({ identity, loggedAccounts }: MockWorld): boolean {
  return (
    identity.kind === 'local' || loggedAccounts.some(({ summary }) => summary.role === 'printer')
  )
}

/**
 * Without a print point, editing quantities and exporting are both allowed; an explicit false is
 * kept.
 */
function stateOf({ definition: { session }, summary }: MockLoggedAccount): Partial<CloudState> {
  const { user, printPoint, permissions } = session
  return {
    connection: summary.connection,
    session,
    lastSyncedAt: summary.lastSyncedAt,
    pendingRecords: summary.pendingRecords,
    lastError: summary.connection === 'offline' ? 'NETWORK_OFFLINE' : null,
    printerPolicy: {
      isPrinterMode: user.role === 'printer',
      canEditQty: printPoint?.allowQtyEdit ?? true,
      canExport: printPoint?.allowExport ?? true,
    },
    permissions: permissions ? permissionsOf(permissions) : null,
    sharedTemplatesUnseen: summary.unseen.sharedTemplates,
  }
}
