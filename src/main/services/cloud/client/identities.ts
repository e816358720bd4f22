import { isDeepStrictEqual } from 'node:util'
import type { IdentitySwitchResult } from '@bridge/cloud/accountRecords'
import type { CloudIdentity, CloudIdentityChange, SwitchTarget } from '@bridge/cloud/cloudState'
import type { AccountEntry } from '../accounts/accountIndex'
import { CloudRequestError } from '../http/cloudRequestError'
import { isoTime } from '../http/timing'
import { createClipboardGuard } from './clipboardGuard'
import type { ClientContext } from './cloudClientDeps'
import { perform } from './operations'

/**
 * `choose` is asked again once the pages have settled: another change may have come first. `leave`
 * then removes what goes with the identity.
 */
export type SetIdentity = (
  choose: () => CloudIdentity,
  reason: CloudIdentityChange['reason'],
  leave?: () => Promise<void>,
) => Promise<void>

/** On whose behalf the program works. A switch never needs the network. */
export function createIdentities(
  context: ClientContext,
  announce: (change: CloudIdentityChange) => void,
) {
  const { kept, content, log, now, start, settleWork, openFilePath } = context
  const { noteClipboardWrite, releaseClipboard } = createClipboardGuard(context)

  const setIdentity: SetIdentity = async (choose, reason, leave) => {
    if (!isDeepStrictEqual(choose(), kept.index.current)) await settleWork({ endsJobs: true })
    const next = choose()
    const from = kept.index.current
    if (isDeepStrictEqual(from, next)) {
      await leave?.()
      return kept.saveIndex()
    }
    kept.index.current = next
    content.clear()
    const entry = currentEntry()
    if (entry) {
      entry.lastActiveAt = isoTime(now())
      entry.unseenTaskIds = []
      entry.unseenSharedTemplateIds = []
      // Whoever signs in for the first time goes on with his file, also after the next start.
      if (from.kind !== 'account') entry.lastOpenedFile ??= openFilePath()
    }
    if (reason !== 'revoked') kept.identityError = null
    for (const { engine, accountKey } of kept.runtimes.values())
      engine.setRole(kept.roleOf(accountKey))
    // Whoever hears of the change finds the index written and the clipboard released.
    await context.holdStates(async () => {
      await leave?.()
      await kept.saveIndex()
      await releaseClipboard(from)
      announce({ from, to: next, reason })
    })
  }

  function switchIdentity(target: SwitchTarget) {
    return perform(context, '云端操作', async (): Promise<IdentitySwitchResult> => {
      await setIdentity(() => available(target), 'switched')
      const needsLogin = target.kind === 'account' && kept.currentRuntime()?.needsLogin
      return { identity: target, attention: needsLogin ? 'relogin' : null }
    })
  }

  function available(target: SwitchTarget): CloudIdentity {
    if (target.kind === 'account' && !kept.runtimes.has(target.accountKey))
      throw new CloudRequestError('ACCOUNT_NOT_FOUND')
    if (target.kind === 'local' && !kept.isLocalAvailable())
      throw new CloudRequestError('LOCAL_IDENTITY_UNAVAILABLE')
    return { ...target }
  }

  function currentEntry(): AccountEntry | undefined {
    return kept.index.accounts.find(({ accountKey }) => kept.isCurrent(accountKey))
  }

  /** Each account has its own, so that a switch never reopens another's file. Null without one. */
  async function scopedLastOpenedFile(): Promise<{ value: string | null } | null> {
    await start()
    if (kept.index.current.kind !== 'account') return null
    const path = currentEntry()?.lastOpenedFile ?? null
    log.info('读取当前账号上次打开的文件', { path })
    return { value: path }
  }

  /** False when no account is current. */
  async function setScopedLastOpenedFile(path: string | null): Promise<boolean> {
    await start()
    if (kept.index.current.kind !== 'account') return false
    if (path === null) content.clear()
    const entry = currentEntry()
    if (entry && entry.lastOpenedFile !== path) {
      entry.lastOpenedFile = path
      log.info('记下当前账号上次打开的文件', { path })
      await kept.saveIndex()
    }
    return true
  }

  return {
    setIdentity,
    switchIdentity,
    noteClipboardWrite,
    scopedLastOpenedFile,
    setScopedLastOpenedFile,
  }
}
