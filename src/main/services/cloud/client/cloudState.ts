/*
 * Derives two views from the kept accounts: the facts on which the printer policy is decided, and
 * the whole state that is sent to the pages. The state includes the policy computed from those
 * same facts, so both follow one source. Accounts are summed up from their index entry and their
 * open runtime together, and the current account's figures are then picked from that list. Nothing
 * is stored here.
 */
import {
  ACCOUNT_LIMIT,
  type CloudAccountSummary,
  type CloudPermissions,
  type CloudState,
} from '@bridge/cloud/cloudState'
import type { SessionPermissions } from '@contract/index'
import type { AccountEntry } from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { PrinterFacts } from '../guards/verdicts'
import { NO_SESSION, policyFor } from '../printerPolicy'
import { isSharedUnseen } from '../sync/syncFile'
import { contentStateOf } from './activeContent'
import type { ClientContext } from './cloudClientDeps'

/** Read afresh for every check, so that a switch or a logout counts at the very next one. */
export async function factsFor({ kept, content }: ClientContext): Promise<PrinterFacts> {
  const { cloudRoot } = kept.store
  const identity = kept.index.current.kind
  const runtime = kept.currentRuntime()
  // Without a runtime the facts are those of no session, but the kind of identity and the cache
  // root are still told.
  if (!runtime) return { ...NO_SESSION, identity, cloudRoot }
  const { session, files } = runtime
  const open = content.of(runtime)
  return {
    identity,
    roleFacts: { role: session.user.role, printPoint: session.printPoint },
    userCacheRoot: files.userPath,
    cloudRoot,
    permissions: await runtime.localPermissions(),
    content: open && contentStateOf(await files.store.snapshot(), open),
  }
}

export async function composeState(
  context: ClientContext,
  rememberedLoginName: string | null,
): Promise<CloudState> {
  const { kept } = context
  const { current: identity } = kept.index
  const runtime = kept.currentRuntime()
  const session = runtime?.session ?? null
  // The runtime's own error goes before that of its engine. With no runtime, the error kept for
  // the identity is shown.
  const lastError = runtime
    ? (runtime.lastError ?? runtime.engine.status.lastError)
    : kept.identityError
  const localAvailable = kept.isLocalAvailable()
  // Who is current is read before the first wait, in factsFor too, so a switch during these reads
  // cannot mix two accounts in one state.
  const [facts, synced, accounts] = await Promise.all([
    factsFor(context),
    runtime?.files.store.snapshot(),
    Promise.all(
      kept.index.accounts.flatMap(
        (entry) => summaryOf(entry, kept.runtimes.get(entry.accountKey)) ?? [],
      ),
    ),
  ])
  // With no runtime the key sought is undefined and matches no account, so the fields below fall
  // back to null and 0.
  const current = accounts.find(({ accountKey }) => accountKey === runtime?.accountKey)
  return {
    mode: 'live',
    connection: runtime ? (current?.connection ?? 'syncing') : 'logged_out',
    session,
    rememberedLoginName,
    lastSyncedAt: current?.lastSyncedAt ?? null,
    pendingRecords: current?.pendingRecords ?? 0,
    lastError,
    printerPolicy: policyFor(facts),
    permissions: session?.permissions ? permissionsOf(session.permissions) : null,
    sharedTemplatesUnseen:
      synced?.distributions.filter((summary) => isSharedUnseen(synced, summary)).length ?? 0,
    identity,
    accounts,
    localAvailable,
    accountLimit: ACCOUNT_LIMIT,
    pendingRecordsTotal: accounts.reduce((sum, { pendingRecords }) => sum + pendingRecords, 0),
  }
}

/**
 * An entry without an open runtime gives undefined, which the flatMap above drops. Its records are
 * then missing from the total as well: open accounts with 2 and 3 pending give 5.
 */
function summaryOf(
  entry: AccountEntry,
  runtime: AccountRuntime | undefined,
): Promise<CloudAccountSummary> | undefined {
  if (!runtime) return undefined
  // A needed login hides the engine's connection, whatever that says.
  const { session, needsLogin } = runtime
  const { connection, lastSyncedAt } = runtime.engine.status
  return runtime.pendingRecords().then((pendingRecords) => ({
    accountKey: entry.accountKey,
    loginName: entry.loginName,
    displayName: session.user.displayName,
    teamName: session.team.name,
    role: session.user.role,
    printPointName: session.printPoint?.name ?? null,
    status: needsLogin ? 'needs_login' : 'ready',
    connection: needsLogin ? 'needs_login' : connection,
    lastSyncedAt,
    pendingRecords,
    unseen: {
      tasks: entry.unseenTaskIds.length,
      sharedTemplates: entry.unseenSharedTemplateIds.length,
    },
  }))
}

export function permissionsOf({
  version,
  codes,
  scope,
  presetName,
  isSuperAdmin,
}: SessionPermissions): CloudPermissions {
  // Of the scope only its mode is passed on to the pages.
  return { version, codes, scopeMode: scope.mode, presetName, isSuperAdmin }
}
