/*
 * Gathers what the report says about the cloud account, straight from the files on disk and
 * without opening the cloud. The current login is found first, since its team and user decide
 * which folder holds the sync, queue and permission files. These are then read side by side, each
 * on its own, so a bad one doesn't spoil the others. Recent errors come from the log entries that
 * the caller passes in.
 */
import { join } from 'node:path'
import { z } from 'zod'
import { isSafeText } from '@bridge/checks/diagnosticsSummary'
import { scopeModeSchema } from '@contract/index'
import { parseAccountIndex } from '../cloud/accounts/accountIndex'
import { parseStoredSession } from '../cloud/accounts/sessionFile'
import { cloudRootOf, userFolderOf } from '../cloud/storage/cloudFolders'
import { SecureFile, type SecretCodec } from '../cloud/storage/secureFile'
import { readJsonFile } from '../cloud/storage/stateFiles'
import type { LogEntry } from '../log/logLine'

export type CloudFacts = Awaited<ReturnType<typeof collectCloudFacts>>

const CLOUD_WORDS = /专业版|云端|同步|补传|任务包/
const RECENT_ERROR_COUNT = 5
/**
 * Stands in for the log, so that reading a damaged file for a report adds no warning of its own.
 */
const SILENT = { warn() {} }

// The cloud's own readers repair and set aside; these only look, and ask for no more than they show.
const countOf = z.array(z.unknown()).transform((list) => list.length)
/**
 * The two `catch` fallbacks keep the sync time when just the count or the permission version is
 * malformed; a wrong `version` or sync time drops the whole summary.
 */
const syncSummarySchema = z.object({
  version: z.literal(1),
  lastSyncedAt: z.string().nullable(),
  distributions: countOf.catch(0),
  permissionVersion: z.int().min(1).nullable().catch(null),
})
const queueSummarySchema = z.object({ version: z.literal(1), records: countOf })
/**
 * Nothing falls back here: a preset name that fails the text check drops the scope and version as
 * well, and the version then comes from the sync file.
 */
const permissionSummarySchema = z.object({
  formatVersion: z.literal(1),
  version: z.int().min(1),
  presetName: z.string().refine(isSafeText).nullable(),
  scopeMode: scopeModeSchema,
})

/** A file that is missing or damaged leaves its facts absent. */
export async function collectCloudFacts(logs: LogEntry[], dataFolder: string, codec: SecretCodec) {
  const cloudRoot = cloudRootOf(dataFolder)
  const login = await readCurrentLogin(cloudRoot, codec)
  // Without a login this is null, and `readSummary` then answers undefined without touching the
  // disk.
  const userFolder = login && userFolderOf(cloudRoot, login.teamId, login.userId)
  const [sync, queue, sharedQueue, permissions] = await Promise.all([
    readSummary(userFolder, 'sync.json', syncSummarySchema),
    readSummary(userFolder, 'queue.json', queueSummarySchema),
    readSummary(userFolder, 'shared-queue.json', queueSummarySchema),
    readSummary(userFolder, 'permissions.json', permissionSummarySchema),
  ])
  return {
    isLoggedIn: login?.hasRefreshToken ?? false,
    accountName: login?.loginName,
    teamName: login?.session.team.name,
    role: login?.session.user.role,
    lastSyncedAt: sync?.lastSyncedAt,
    pendingRecords: queue?.records ?? 0,
    presetName: permissions?.presetName,
    // This computer acts on the first; the second is what the service said at the last sync.
    permissionVersion: permissions?.version ?? sync?.permissionVersion,
    scopeMode: permissions?.scopeMode,
    sharedTemplateCount: sync?.distributions ?? 0,
    pendingDistributionRecords: sharedQueue?.records ?? 0,
    recentErrors: logs
      .filter(({ level, message }) => level !== 'info' && CLOUD_WORDS.test(message))
      .slice(-RECENT_ERROR_COUNT)
      .map(({ timestamp, message }) => ({ timestamp, message })),
  }
}

async function readCurrentLogin(cloudRoot: string, codec: SecretCodec) {
  const readSecure = <Value>(path: string, parse: (value: unknown) => Value | null) =>
    new SecureFile(join(cloudRoot, path), codec, parse, SILENT).read()

  const index = await readSecure('accounts.bin', parseAccountIndex)
  // Older versions knew one account, and kept its login in the cloud folder itself.
  if (!index) return readSecure('session.bin', parseDiagnosticsSession)
  // An index whose current entry isn't an account means that nobody is logged in, even if sessions
  // of other accounts are still stored.
  if (index.current.kind !== 'account') return null
  const path = join('accounts', index.current.accountKey, 'session.bin')
  return readSecure(path, parseDiagnosticsSession)
}

/** The token goes no further than this. */
function parseDiagnosticsSession(value: unknown) {
  const stored = parseStoredSession(value)
  if (!stored) return null
  const { loginName, teamId, userId, session, refreshToken } = stored
  return { loginName, teamId, userId, session, hasRefreshToken: refreshToken !== null }
}

async function readSummary<Summary>(
  folder: string | null,
  name: string,
  schema: z.ZodType<Summary>,
): Promise<Summary | undefined> {
  if (folder === null) return undefined
  // A failed read becomes null, which no summary schema accepts, so missing, unreadable and
  // malformed files all end as undefined.
  return schema.safeParse(await readJsonFile(join(folder, name)).catch(() => null)).data
}
