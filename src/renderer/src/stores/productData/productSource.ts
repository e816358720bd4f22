import { computed, ref, shallowRef } from 'vue'
import { brand } from '@brands/registry'
import type { DataSourceStatus } from '@bridge/dataSourceRecords'
import type { ProductRow } from '@/core/productData/productColumns'

/** The most that one query answers. */
const PAGE = 2000

export type ProductSource = ReturnType<typeof createProductSource>

/** The main process's snapshot as the page sees it: its status and its rows. */
export function createProductSource() {
  const status = shallowRef<DataSourceStatus | null>(null)
  const syncCount = ref(0)
  const isSyncing = computed(() => status.value?.sync === 'syncing')
  const dataVersion = computed(() => status.value?.dataVersion ?? null)
  const dataTime = computed(() => status.value?.dataTime ?? null)
  // A sync that was cut has changed rows, and nothing in the status may tell.
  const cacheKey = computed(() =>
    [dataVersion.value, status.value?.lastSyncedAt, syncCount.value].join('|'),
  )
  let cache: { key: string; rows: readonly ProductRow[] } | null = null

  function takeStatus(next: DataSourceStatus): void {
    if (next.sync === 'syncing' && !isSyncing.value) syncCount.value++
    status.value = next
  }

  async function refreshStatus(): Promise<void> {
    takeStatus(await api.dataSource.getStatus())
  }

  /** For slow work: true while no sync runs and none has brought another version. */
  function undisturbed(): () => boolean {
    const version = dataVersion.value
    return () => !isSyncing.value && dataVersion.value === version
  }

  async function allRemoteRows(recent = false): Promise<readonly ProductRow[]> {
    if (recent) return queryAll({ recent })
    const key = cacheKey.value
    if (cache?.key === key) return cache.rows
    cache = null
    const rows = await queryAll({})
    if (key === cacheKey.value && !isSyncing.value) cache = { key, rows }
    return rows
  }

  return {
    status: computed(() => status.value),
    enabled: computed(() => brand.features.onlineDataSource && status.value?.enabled === true),
    loggedIn: computed(() => status.value?.login === 'logged_in'),
    isSyncing,
    dataVersion,
    dataTime,
    cacheKey,
    takeStatus,
    refreshStatus,
    undisturbed,
    allRemoteRows,
  }
}

async function queryAll(filter: { recent?: true }): Promise<ProductRow[]> {
  const rows: ProductRow[] = []
  for (let offset = 0; ; offset += PAGE) {
    const page = await api.dataSource.queryRows({ ...filter, offset, limit: PAGE })
    rows.push(...page.rows)
    if (rows.length >= page.total || page.rows.length === 0) return rows
  }
}
