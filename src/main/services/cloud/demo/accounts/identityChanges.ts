import { isDeepStrictEqual } from 'node:util'
import type { CloudIdentity, CloudIdentityChange } from '@bridge/cloud/cloudState'
import { currentAccount, type MockLoggedAccount, type MockWorld } from '../mockWorld'
import { activateLocalData } from '../printing/localData'
import { refreshState } from './mockState'

type Reason = CloudIdentityChange['reason']

/** The pages learn of the new identity also when its files cannot be opened. */
export async function enterIdentity(
  world: MockWorld,
  next: CloudIdentity,
  reason: Reason,
): Promise<void> {
  if (!isDeepStrictEqual(world.identity, next)) await world.options.settleWork?.({ endsJobs: true })
  const from = world.identity
  world.identity = { ...next }
  const account = currentAccount(world)
  if (account) vacatePlace(world, account)
  try {
    if (account) await activateLocalData(world, account)
  } finally {
    announce(world, { from, to: next, reason })
  }
}

/** Sends away whom the account replaces; one that is current stays until the user switches. */
export function vacatePlace(world: MockWorld, account: MockLoggedAccount): void {
  if (world.options.sameTeamMultiAccount) return
  const isKept = (other: MockLoggedAccount) =>
    other === account || other === currentAccount(world) || teamOf(other) !== teamOf(account)
  world.loggedAccounts = world.loggedAccounts.filter(isKept)
}

/** No other account takes over by itself: it may belong to another team. */
export async function removeCurrentAccount(
  world: MockWorld,
  account: MockLoggedAccount,
  reason: Reason,
): Promise<void> {
  await world.options.settleWork?.({ endsJobs: true })
  const { loggedAccounts, identity: from } = world
  loggedAccounts.splice(loggedAccounts.indexOf(account), 1)
  world.identity = { kind: loggedAccounts.length > 0 ? 'local' : 'none' }
  announce(world, { from, to: world.identity, reason })
}

/** Pages hear of the state first, then of the change. */
function announce(world: MockWorld, change: CloudIdentityChange): void {
  refreshState(world)
  if (!isDeepStrictEqual(change.from, change.to)) world.events.identity.emit(change)
}

function teamOf({ definition }: MockLoggedAccount): string {
  return definition.session.team.id
}
