import { computed, ref, shallowRef, watch } from 'vue'
import { brand } from '@brands/registry'
import type {
  DataSourceFailure,
  DataSourceSyncResult,
  ProductSyncSummary,
} from '@bridge/dataSourceRecords'
import { productTexts } from '@/config/productTexts'
import type { ProductAutoBinding } from '@/core/productData/autoBindings'
import { formatTime } from '@/core/productData/formatTime'
import { writeLog } from '@/stores/pageLog'
import { useProjectStore } from '@/stores/project/projectStore'
import type { BoundFiles } from './boundFiles'
import type { LinkDiff } from './linkDiff'
import { oneAtATime } from './oneAtATime'
import type { ProductSource } from './productSource'

/** Checks, syncs and logins, and what follows each: the bound files, then the open project's diff. */
export function regularChecks(
  { status, enabled, loggedIn, refreshStatus }: ProductSource,
  { refreshDiff }: Pick<LinkDiff, 'refreshDiff'>,
  bound: BoundFiles,
) {
  const project = useProjectStore()
  const loginBusy = ref(false)
  const lastFailure = shallowRef<DataSourceFailure | null>(null)
  const lastSyncSummary = ref('')
  const hasBindings = () => bound.bindings.value.length > 0
  /** Something here grows old without the source. */
  const isFollowing = () => project.productLink !== null || hasBindings()
  const { run: check, ended: checkEnded } = oneAtATime(() => runCheck().catch(logFailure))

  async function runCheck(): Promise<void> {
    if (!brand.features.onlineDataSource) return
    await bound.loadBindings()
    await refreshStatus()
    if (!enabled.value) return
    if (isFollowing() && loggedIn.value && (await catchUp())) {
      lastFailure.value = null
      await bound.autoSync.run()
    }
    await refreshDiff()
  }

  /** Why the product data may be old. */
  const sourceNote = computed(() => {
    if (!enabled.value || !status.value || !isFollowing()) return null
    const { offline, lastError, lastSyncedAt } = status.value
    const syncedAt = formatTime(lastSyncedAt)
    if (offline) return productTexts.offlineBanner(syncedAt)
    return lastError && productTexts.failedBanner(lastError.message, syncedAt)
  })

  /** Whether the snapshot is current now. A failed sync shows through the status. */
  async function catchUp(): Promise<boolean> {
    const checked = await api.dataSource.checkUpdate()
    if (!checked.ok) lastFailure.value = checked.failure
    const synced = checked.ok && checked.hasUpdate ? await api.dataSource.syncNow() : checked
    await refreshStatus()
    return synced.ok
  }

  async function checkOpenedProject(): Promise<void> {
    // From the local rows first: a source that is away takes a minute to say so.
    refreshDiff().catch(logFailure)
    // While the opening holds the project, every bound file would be put off for half an hour.
    await projectAvailable()
    // A check under way has judged by the project before this one.
    await Promise.all([checkEnded(), bound.autoSync.ended()])
    await check()
  }

  function projectAvailable(): Promise<unknown> {
    return new Promise((resolve) => {
      if (project.unavailable) watch(() => project.unavailable, resolve, { once: true })
      else resolve(null)
    })
  }

  async function saveBindings(list: readonly ProductAutoBinding[]): Promise<void> {
    await bound.storeBindings(list)
    await checkEnded()
    void check()
  }

  async function syncNow(): Promise<DataSourceSyncResult> {
    lastFailure.value = null
    lastSyncSummary.value = ''
    const result = await api.dataSource.syncNow()
    await refreshStatus()
    if (result.ok) {
      lastSyncSummary.value = summaryText(result.summary)
      await bound.autoSync.run()
    } else {
      lastFailure.value = result.failure
    }
    await refreshDiff()
    return result
  }

  async function login(): Promise<void> {
    loginBusy.value = true
    lastFailure.value = null
    try {
      const result = await api.dataSource.login()
      if (!result.ok) lastFailure.value = result.failure
      await refreshStatus()
      if (result.ok && hasBindings()) void check()
    } finally {
      loginBusy.value = false
    }
  }

  async function logout(): Promise<void> {
    await api.dataSource.logout()
    await refreshStatus()
  }

  return {
    loginBusy: computed(() => loginBusy.value),
    lastFailure: computed(() => lastFailure.value),
    lastSyncSummary: computed(() => lastSyncSummary.value),
    sourceNote,
    check,
    checkOpenedProject,
    saveBindings,
    syncNow,
    login,
    logout,
  }
}

function summaryText(summary: ProductSyncSummary): string {
  const hasChanges = summary.added + summary.modified + summary.removed > 0
  return hasChanges ? productTexts.syncedResult(summary) : productTexts.syncedNothing
}

/** Nobody asked for a check, so nobody is told; the next one starts afresh. */
function logFailure(error: unknown): void {
  writeLog('warn', '检查产品资料失败', error)
}
