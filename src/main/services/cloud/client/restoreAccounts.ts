import { existsSync } from 'node:fs'
import type { AccountEntry } from '../accounts/accountIndex'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { migrateLegacy } from '../accounts/migrateLegacy'
import { ensureMarker } from '../guards/cloudRootMarker'
import { randomIn } from '../http/timing'
import type { ClientContext } from './cloudClientDeps'

/** Brings back who was signed in, and starts their syncs. What was restored before a failure stays. */
export async function restoreAccounts(
  { kept, config, random, log, legacyLastOpenedFile }: ClientContext,
  openRuntime: (entry: AccountEntry) => Promise<AccountRuntime>,
): Promise<void> {
  const { store } = kept
  // Nobody has ever signed in: not even the system's encryption is woken.
  if (!existsSync(store.cloudRoot)) return
  try {
    kept.index = await store.loadIndex()
    await migrateLegacy(store, kept.index, legacyLastOpenedFile)
    if (kept.index.accounts.length > 0) await ensureMarker(store.cloudRoot)
    for (const entry of kept.index.accounts) await openRuntime(entry)
  } catch (error) {
    log.warn('恢复专业版登录状态失败，按未登录处理', error)
  }
  for (const runtime of kept.runtimes.values()) {
    runtime.startSync(
      kept.isCurrent(runtime.accountKey) ? 0 : randomIn(config.backgroundStartDelayMs, random),
    )
  }
}
