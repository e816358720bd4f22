import type { PermissionCode, SessionInfo } from '@contract/index'
import { isoTime } from '../http/timing'
import type { AccountRuntimeHost } from './accountRuntimeHost'
import type { PermissionCache } from './permissionCache'

export interface LocalPermissions {
  version: number
  codes: PermissionCode[]
}

/** The rights that this computer holds an account to, also offline and after a restart. */
export function createAccountPermissions(
  cache: PermissionCache,
  { log, now }: Pick<AccountRuntimeHost, 'log' | 'now'>,
) {
  let writtenPermissionVersion: number | null = null

  /** What fails is tried again with the next session. */
  async function recordPermissions(session: SessionInfo): Promise<void> {
    const version = session.permissions?.version
    if (version === undefined || version === writtenPermissionVersion) return
    try {
      await cache.writeSession(session, isoTime(now()))
      writtenPermissionVersion = version
    } catch (error) {
      log.warn('保存本机权限快照失败，下次同步再试', error)
    }
  }

  /** A narrowing counts as soon as it has reached this computer; a widening needs its session. */
  async function localPermissions({ permissions }: SessionInfo): Promise<LocalPermissions | null> {
    if (!permissions) return null
    const { version, codes } = permissions
    const snapshot = await cache.read().catch((error: unknown) => {
      log.warn('读取本机权限快照失败', error)
      return null
    })
    if (!snapshot || snapshot.version < version) return { version, codes }
    return { version, codes: codes.filter((code) => snapshot.codes.includes(code)) }
  }

  return { recordPermissions, localPermissions }
}
