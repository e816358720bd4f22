import type { CloudAccountSummary, CloudState } from '@bridge/cloud/cloudState'
import type { UserRole } from '@contract/index'
import { scene } from '@/config/scene'
import { isCurrentIdentity } from '@/stores/cloud/identityChanges'

const texts = scene.cloud.identity

export function roleText(role: UserRole): string {
  return texts.role[role]
}

/** The person is named only where the team's name does not tell two accounts apart. */
export function accountIdentityText(
  { accountKey, teamName, displayName, role }: CloudAccountSummary,
  peers: readonly CloudAccountSummary[] = [],
): string {
  const isAmbiguous = peers.some(
    (peer) => peer.accountKey !== accountKey && peer.teamName === teamName,
  )
  return [teamName, ...(isAmbiguous ? [displayName] : []), roleText(role)].join(' · ')
}

export function currentIdentityText(state: CloudState | null): string {
  if (state?.identity.kind === 'local') return texts.local
  const account = currentAccount(state)
  return account ? accountIdentityText(account, state?.accounts) : texts.none
}

export function currentAccount(state: CloudState | null): CloudAccountSummary | undefined {
  return state?.accounts.find(({ accountKey }) =>
    isCurrentIdentity(state, { kind: 'account', accountKey }),
  )
}

export function accountHasUnseen({ unseen }: CloudAccountSummary): boolean {
  return unseen.tasks > 0 || unseen.sharedTemplates > 0
}

export function accountAttentionText({ status }: CloudAccountSummary): string | null {
  return status === 'needs_login' ? texts.needsLogin : null
}
