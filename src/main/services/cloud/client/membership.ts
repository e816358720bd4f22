import type { SignedIn } from '@bridge/cloud/accountRecords'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { ACCOUNT_LIMIT, type CloudIdentity } from '@bridge/cloud/cloudState'
import type { SessionInfo, TokenPair } from '@contract/index'
import { createWorkQueues } from '@main/services/files/workQueues'
import { waitAtMost } from '@main/services/waitAtMost'
import {
  applySessionSummary,
  identityWithoutAccount,
  newEntry,
  type AccountEntry,
} from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { storedSessionOf } from '../accounts/sessionFile'
import { ensureMarker } from '../guards/cloudRootMarker'
import { CloudRequestError } from '../http/cloudRequestError'
import { accountKeyFor } from '../storage/accountKey'
import type { ClientContext } from './cloudClientDeps'
import type { SetIdentity } from './identities'

/** The last records of a replaced account get this long; the new login goes on regardless. */
const REPLACE_FLUSH_TIMEOUT_MS = 10_000

export interface LoginChoices {
  loginName: string
  activate: boolean
  replaceAccountKey: string | undefined
}

type AcceptedLogin = { tokens: TokenPair; session: SessionInfo }

export type Membership = ReturnType<typeof createMembership>

/** How accounts come onto this computer and leave it. Their caches and queues always stay. */
export function createMembership(
  context: ClientContext,
  setIdentity: SetIdentity,
  openRuntime: (entry: AccountEntry) => Promise<AccountRuntime>,
) {
  const { kept, transport, log, now, emitState, sameTeamMultiAccount } = context
  /** The places of the logins that are being completed. */
  const adding = new Set<string>()
  /** An account's removal and its next login do not overlap. */
  const turns = createWorkQueues()

  /** Two accounts cannot have the same. */
  function placeOf({ teamId, accountKey }: { teamId: string; accountKey: string }): string {
    return sameTeamMultiAccount ? accountKey : teamId
  }

  /** Checks again, with the team that the service names, what the login name could only suggest. */
  async function completeLogin(answer: AcceptedLogin, choices: LoginChoices): Promise<SignedIn> {
    const { tokens, session } = answer
    const accountKey = accountKeyFor(session.team.id, session.user.id)
    const commit = async (replaced?: AccountEntry) => {
      await turns.run(accountKey, () => commitLogin(accountKey, answer, choices, replaced))
      await vacatePlace(accountKey)
    }
    const signedIn: SignedIn = { kind: 'ok', session, accountKey }
    if (kept.runtimes.has(accountKey)) return commit().then(() => signedIn)

    const place = placeOf({ teamId: session.team.id, accountKey })
    const replaced = kept.index.accounts.find(
      (entry) => placeOf(entry) === place && entry.accountKey !== accountKey,
    )
    const refusal = refusalFor(place, replaced, choices)
    if (refusal) {
      const body = { refreshToken: tokens.refreshToken }
      // The refusal is the answer, whether or not the service hears that the tokens are not needed.
      await transport.call('logout', { body }, tokens.accessToken).catch(() => {})
      throw new CloudRequestError(refusal)
    }
    // No wait between the check and this: two logins could both pass.
    adding.add(place)
    await commit(replaced).finally(() => adding.delete(place))
    return signedIn
  }

  function refusalFor(
    place: string,
    replaced: AccountEntry | undefined,
    choices: LoginChoices,
  ): CloudErrorCode | null {
    if (adding.has(place) || (replaced && replaced.accountKey !== choices.replaceAccountKey))
      return 'ACCOUNT_SAME_TEAM'
    const taken = kept.index.accounts.map(placeOf)
    const reserved = [...adding].filter((each) => !taken.includes(each))
    return !taken.includes(place) && taken.length + reserved.length >= ACCOUNT_LIMIT
      ? 'ACCOUNT_LIMIT'
      : null
  }

  async function commitLogin(
    accountKey: string,
    { tokens, session }: AcceptedLogin,
    { loginName, activate }: LoginChoices,
    replaced?: AccountEntry,
  ) {
    await ensureMarker(kept.store.cloudRoot).catch((error: unknown) =>
      log.warn('写入云端目录标记失败', error),
    )
    const entry = placeEntry(newEntry(loginName, session, now()), session, replaced)

    const known = kept.runtimes.get(accountKey)
    if (!known)
      await kept.store.sessionFile(accountKey).write(storedSessionOf(loginName, tokens, session))
    const runtime = known ?? (await openRuntime(entry))
    await runtime.acceptLogin(loginName, tokens, session)

    kept.identityError = null
    const reason = replaced ? 'replaced' : known ? 'switched' : 'added'
    await (activate
      ? setIdentity(() => ({ kind: 'account', accountKey }), reason)
      : kept.saveIndex())
    runtime.startSync()
    emitState()
  }

  function placeEntry(
    entry: AccountEntry,
    session: SessionInfo,
    replaced: AccountEntry | undefined,
  ): AccountEntry {
    const known = kept.entry(entry.accountKey)
    if (known) {
      applySessionSummary(known, entry.loginName, session)
      return known
    }
    const { accounts } = kept.index
    accounts.splice(replaced ? accounts.indexOf(replaced) + 1 : accounts.length, 0, entry)
    return entry
  }

  /**
   * Sends away whom the account replaces. One that is current stays beside it: the user may still
   * have to save his work, and leaves it with a switch.
   */
  async function vacatePlace(accountKey: string): Promise<void> {
    const entry = kept.entry(accountKey)
    if (!entry) return
    const isReplaced = (other: AccountEntry) =>
      other !== entry && placeOf(other) === placeOf(entry) && !kept.isCurrent(other.accountKey)
    for (const replaced of kept.index.accounts.filter(isReplaced)) await retire(replaced.accountKey)
  }

  async function retire(accountKey: string): Promise<void> {
    const runtime = kept.runtimes.get(accountKey)
    if (runtime && !runtime.needsLogin) {
      await waitAtMost(REPLACE_FLUSH_TIMEOUT_MS, runtime.engine.uploadAll())
      if (kept.isCurrent(accountKey)) return
      await runtime.revokeRefreshToken()
    }
    await removeAccount(accountKey, runtime, null)
  }

  /** With a code an administrator has sent the account away; without one it signs out. */
  function removeAccount(
    accountKey: string,
    runtime: AccountRuntime | undefined,
    code: CloudErrorCode | null,
  ): Promise<void> {
    return turns.run(accountKey, async () => {
      if (kept.runtimes.get(accountKey) !== runtime) return
      if (kept.isCurrent(accountKey)) kept.identityError = code
      await setIdentity(
        () => identityAfter(accountKey),
        code ? 'revoked' : 'logout',
        async () => {
          runtime?.stop()
          kept.runtimes.delete(accountKey)
          await kept.store
            .removeAccountFiles(accountKey)
            .catch((error: unknown) => log.error('删除本机会话失败', error))
          kept.index.accounts = accountsBeside(accountKey)
        },
      )
      emitState()
    })
  }

  function identityAfter(removedKey: string): CloudIdentity {
    const { current } = kept.index
    return kept.isCurrent(removedKey) ? identityWithoutAccount(accountsBeside(removedKey)) : current
  }

  function accountsBeside(accountKey: string): AccountEntry[] {
    return kept.index.accounts.filter((entry) => entry.accountKey !== accountKey)
  }

  return { completeLogin, removeAccount, vacatePlace }
}
