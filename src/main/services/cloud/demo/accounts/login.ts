/*
 * Checks a login against the account definitions, adds or reuses the logged account and, unless
 * told otherwise, makes it current. checkDefinition sorts a login into relogin, replace, limit or
 * new; checkAddAccount puts the same question without logging in, so a caller can learn which
 * account would have to go and then name it to login. The list in the world changes first, and
 * only afterwards does enterIdentity or vacatePlace drop a replaced account.
 */
import type { AddAccountCheck, CloudLoginRequest, SignedIn } from '@bridge/cloud/accountRecords'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import { ACCOUNT_LIMIT, type CloudAccountSummary } from '@bridge/cloud/cloudState'
import { accountKeyFor } from '@main/services/cloud/storage/accountKey'
import { now } from '@/core/identifiers'
import type { MockAccountDefinition } from '../fixtures/accountDefinitions'
import { delay, loggedAccount, type MockLoggedAccount, type MockWorld } from '../mockWorld'
import { enterIdentity, vacatePlace } from './identityChanges'
import { refreshState } from './mockState'

export async function login(
  world: MockWorld,
  request: CloudLoginRequest,
): Promise<CloudResult<SignedIn>> {
  await delay(world)
  // Read after the wait, so going offline during the delay still fails the login.
  if (world.offline) return fail('NETWORK_OFFLINE')
  const definition = definitionOf(world, request.loginName)
  // An unknown name and a wrong password give the same answer.
  if (!definition || definition.password !== request.password) return fail('INVALID_CREDENTIALS')

  // Nothing waits between the checks and the insertion: two logins cannot both pass.
  const check = checkDefinition(world, definition)
  if (check.kind === 'limit') return fail('ACCOUNT_LIMIT')
  // The caller must name the very account that gives way. If another teammate has taken its place
  // since the question was asked, the keys differ and the login fails.
  if (check.kind === 'replace' && check.accountKey !== request.replaceAccountKey)
    return fail('ACCOUNT_SAME_TEAM')
  const replaced = check.kind === 'replace' ? loggedAccount(world, check.accountKey) : undefined
  const account = keepAccount(world, definition, replaced)
  const { accountKey } = account.summary
  world.rememberedLoginName = request.remember ? definition.loginName : null

  // enterIdentity makes room and refreshes by itself. Without activation both are done here, and a
  // teammate that is current stays in the list.
  if (request.activate === false) {
    vacatePlace(world, account)
    refreshState(world)
  } else {
    // A relogin counts as 'added' too. If it is already the current account, the identity is
    // unchanged and no identity event follows.
    await enterIdentity(world, { kind: 'account', accountKey }, replaced ? 'replaced' : 'added')
  }
  return ok(signedIn(definition, accountKey))
}

export function checkAddAccount(world: MockWorld, loginName: string): AddAccountCheck {
  const definition = definitionOf(world, loginName)
  // An unknown name is answered as new; login itself then turns it away.
  return definition ? checkDefinition(world, definition) : { kind: 'new' }
}

export function signedIn({ session }: MockAccountDefinition, accountKey: string): SignedIn {
  // Copied so that a caller's changes never reach the definition, which later logins use again.
  return { kind: 'ok', session: structuredClone(session), accountKey }
}

function definitionOf({ definitions }: MockWorld, typedName: string) {
  // Typing " Brenvik-Admin " finds 'brenvik-admin'. The defined names must be in lower case to be
  // found.
  return definitions.find(({ loginName }) => loginName === typedName.trim().toLowerCase())
}

/**
 * The order matters: a relogin and a replacement are recognised before the limit is tested,
 * because neither makes the list longer in the end. With the limit reached, both still pass.
 */
function checkDefinition(world: MockWorld, definition: MockAccountDefinition): AddAccountCheck {
  const { loggedAccounts, options } = world
  const existing = loggedAccount(world, keyOf(definition))
  if (existing) return { kind: 'relogin', accountKey: existing.summary.accountKey }
  const teammate = loggedAccounts.find(
    (account) => account.definition.session.team.id === definition.session.team.id,
  )
  if (teammate && !options.sameTeamMultiAccount) {
    const { accountKey, loginName, displayName, pendingRecords } = teammate.summary
    return { kind: 'replace', accountKey, loginName, displayName, pendingRecords }
  }
  return loggedAccounts.length >= ACCOUNT_LIMIT
    ? { kind: 'limit', limit: ACCOUNT_LIMIT }
    : { kind: 'new' }
}

/** A second login keeps its place and its counts; a replacement takes the other's place. */
function keepAccount(
  world: MockWorld,
  definition: MockAccountDefinition,
  replaced?: MockLoggedAccount,
): MockLoggedAccount {
  const { loggedAccounts } = world
  const summary = summaryFor(world, definition)
  const existing = loggedAccount(world, summary.accountKey)
  // Of the fresh summary only the connection is taken over; unseen counts, pending records and the
  // last sync time stay as they were.
  if (existing) {
    existing.summary.connection = summary.connection
    return existing
  }
  const account = { definition, summary }
  // The newcomer goes right behind the account it replaces, which vacatePlace removes later. With
  // D replacing B, [A, B, C] becomes [A, B, D, C] and then [A, D, C].
  loggedAccounts.splice(
    replaced ? loggedAccounts.indexOf(replaced) + 1 : loggedAccounts.length,
    0,
    account,
  )
  return account
}

function summaryFor(
  { offline }: MockWorld,
  definition: MockAccountDefinition,
): CloudAccountSummary {
  const { user, team, printPoint } = definition.session
  return {
    accountKey: keyOf(definition),
    loginName: definition.loginName,
    displayName: user.displayName,
    teamName: team.name,
    role: user.role,
    printPointName: printPoint?.name ?? null,
    status: 'ready',
    connection: offline ? 'offline' : 'online',
    lastSyncedAt: now(),
    pendingRecords: 0,
    unseen: { tasks: 0, sharedTemplates: 0 },
  }
}

function keyOf({ session }: MockAccountDefinition): string {
  return accountKeyFor(session.team.id, session.user.id)
}
