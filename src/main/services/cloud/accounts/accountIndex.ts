import { isDeepStrictEqual } from 'node:util'
import { z } from 'zod'
import { isAccountKey } from '@bridge/checks/cloudPayloads'
import type { CloudIdentity } from '@bridge/cloud/cloudState'
import { userRoleSchema, type SessionInfo } from '@contract/index'
import { isoTime } from '../http/timing'
import { accountKeyFor } from '../storage/accountKey'

const UNSEEN_LIMIT = 200

const unseenIdsSchema = z
  .array(z.unknown())
  .catch([])
  .transform((list) =>
    [...new Set(list.filter((id) => typeof id === 'string'))].slice(-UNSEEN_LIMIT),
  )

const optionalText = z.string().nullable().catch(null)

const entrySchema = z
  .object({
    accountKey: z.string(),
    teamId: z.string(),
    userId: z.string(),
    loginName: z.string(),
    displayName: optionalText,
    teamName: z.string().catch(''),
    teamCode: optionalText,
    role: userRoleSchema.catch('printer'),
    printPointName: optionalText,
    addedAt: z.string().catch(isoTime(0)),
    lastActiveAt: optionalText,
    /** What arrived while the account was in the background, oldest first. */
    unseenTaskIds: unseenIdsSchema,
    unseenSharedTemplateIds: unseenIdsSchema,
    lastOpenedFile: optionalText,
  })
  .refine(({ accountKey, teamId, userId }) => accountKey === accountKeyFor(teamId, userId))
  .transform((entry) => ({
    ...entry,
    displayName: entry.displayName ?? entry.loginName,
    teamCode: entry.teamCode ?? teamCodeOfLoginName(entry.loginName) ?? '',
  }))

const indexSchema = z.object({
  version: z.literal(1),
  current: z
    .union([
      z.object({ kind: z.enum(['none', 'local']) }),
      z.object({ kind: z.literal('account'), accountKey: z.string().refine(isAccountKey) }),
    ])
    .catch({ kind: 'none' }),
  accounts: z.array(z.unknown()),
})

export type AccountEntry = z.output<typeof entrySchema>

/** Who is signed in on this computer, in the order they are shown, and for whom the program works. */
export interface AccountIndex {
  version: 1
  current: CloudIdentity
  accounts: AccountEntry[]
}

export function parseAccountIndex(value: unknown): AccountIndex | null {
  const index = indexSchema.safeParse(value).data
  if (!index) return null
  const accounts = index.accounts
    .flatMap((entry) => entrySchema.safeParse(entry).data ?? [])
    .filter(
      (entry, at, all) => all.findIndex((each) => each.accountKey === entry.accountKey) === at,
    )
  return { ...index, accounts }
}

/** Without a current account: another one is never chosen for the user, it may be another team's. */
export function identityWithoutAccount(accounts: readonly AccountEntry[]): CloudIdentity {
  return { kind: accounts.length > 0 ? 'local' : 'none' }
}

export function newEntry(loginName: string, session: SessionInfo, now: number): AccountEntry {
  return {
    accountKey: accountKeyFor(session.team.id, session.user.id),
    teamId: session.team.id,
    userId: session.user.id,
    ...summaryOf(loginName, session),
    addedAt: isoTime(now),
    lastActiveAt: null,
    unseenTaskIds: [],
    unseenSharedTemplateIds: [],
    lastOpenedFile: null,
  }
}

/** Answers whether anything changed. */
export function applySessionSummary(
  entry: AccountEntry,
  loginName: string,
  session: SessionInfo,
): boolean {
  const before = { ...entry }
  return !isDeepStrictEqual(Object.assign(entry, summaryOf(loginName, session)), before)
}

/** Answers whether the id is new to the list. */
export function addUnseen(list: string[], id: string): boolean {
  if (list.includes(id)) return false
  list.splice(0, list.push(id) - UNSEEN_LIMIT)
  return true
}

/** A guess before any request: the team that the service names decides. */
export function teamCodeOfLoginName(loginName: string): string | null {
  return /^([^-]+)-/.exec(loginName)?.[1] ?? null
}

function summaryOf(loginName: string, { user, team, printPoint }: SessionInfo) {
  return {
    loginName,
    displayName: user.displayName,
    teamName: team.name,
    teamCode: team.code,
    role: user.role,
    printPointName: printPoint?.name ?? null,
  }
}
