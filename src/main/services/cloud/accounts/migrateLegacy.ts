/*
 * Brings the single login of the old layout, session.bin in the cloud root, into the layout with
 * one folder per account. The login goes into its own session file before the index names it,
 * because loading the index drops entries without such a file. The index that is handed in is
 * changed in place, and the migrated account becomes the current one.
 */
import { existsSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ensureMarker } from '../guards/cloudRootMarker'
import { within } from '../guards/pathForms'
import { isoTime } from '../http/timing'
import { accountKeyFor } from '../storage/accountKey'
import { applySessionSummary, newEntry, type AccountIndex } from './accountIndex'
import type { AccountStore } from './accountStore'
import { type AccountStoreOptions } from './accountStore'
import { parseStoredSession, type StoredSession } from './sessionFile'

/** The one "lastOpenedFile" of the settings, from before each account had its own. */
export interface LegacyLastOpenedFile {
  get: () => unknown
  clear: () => void
}

/**
 * Moves the only account of older versions into the index. The old file goes last, so that the
 * next start finishes what was interrupted.
 */
export async function migrateLegacy(
  store: AccountStore,
  index: AccountIndex,
  lastOpenedFile?: LegacyLastOpenedFile,
): Promise<void> {
  const { cloudRoot, codec, log, now } = store.options
  const legacyPath = join(cloudRoot, 'session.bin')
  // Without encryption the account would move into memory and be lost.
  if (!existsSync(legacyPath) || !codec.isAvailable()) return
  await ensureMarker(cloudRoot)
  const stored = await readLegacy(legacyPath, store.options)
  if (!stored) {
    await rm(legacyPath, { force: true })
    return log.warn('旧版专业版登录无法读取，没有迁移任何会话')
  }
  const accountKey = accountKeyFor(stored.teamId, stored.userId)
  await store.sessionFile(accountKey).write(stored)
  const entry = await placeEntry(store, index, stored)
  // placeEntry answers the very object that stands in the index, so these assignments are saved
  // with it. Without a usable old path, a known account keeps its own.
  entry.lastOpenedFile =
    takeLegacyLastOpenedFile(store, stored, lastOpenedFile) ?? entry.lastOpenedFile
  entry.lastActiveAt = isoTime(now())
  index.current = { kind: 'account', accountKey }
  await store.saveIndex(index)
  await rm(legacyPath, { force: true })
  log.info('已把旧版专业版登录迁移到多账号布局')
}

async function readLegacy(path: string, { codec, log }: AccountStoreOptions) {
  try {
    return parseStoredSession(JSON.parse(codec.decrypt(await readFile(path))))
  } catch {
    log.warn('旧版专业版登录文件读取失败，按不存在处理')
    return null
  }
}

async function placeEntry(
  store: AccountStore,
  { accounts }: AccountIndex,
  { loginName, session }: StoredSession,
) {
  const entry = newEntry(loginName, session, store.options.now())
  const known = accounts.find(({ accountKey }) => accountKey === entry.accountKey)
  if (known) {
    applySessionSummary(known, loginName, session)
    return known
  }
  // A team has one account here. With [A of team 1, B of team 2], a login C of team 1 takes A's
  // place at 0, while one of team 3 is appended at 2.
  const ofSameTeam = accounts.find(({ teamId }) => teamId === entry.teamId)
  if (ofSameTeam) await store.removeAccountFiles(ofSameTeam.accountKey)
  accounts[ofSameTeam ? accounts.indexOf(ofSameTeam) : accounts.length] = entry
  return entry
}

function takeLegacyLastOpenedFile(
  store: AccountStore,
  stored: StoredSession,
  setting?: LegacyLastOpenedFile,
) {
  try {
    const path = setting?.get()
    if (typeof path !== 'string') return null
    // A path outside this account's folder, or the folder itself, is not taken over, and the
    // setting then stays as it was.
    if (!within(store.userCacheRoot(stored), path, { inclusive: false })) return null
    setting?.clear()
    return path
  } catch (error) {
    // A failure here costs the remembered file, not the login.
    store.options.log.warn('迁移上次打开的文件失败', error)
    return null
  }
}
