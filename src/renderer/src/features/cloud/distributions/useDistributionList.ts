import { ref, shallowRef } from 'vue'
import { ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { DistributionSummary } from '@contract/index'
import { askCloud } from '@/stores/cloud/cloudCalls'
import { distributionErrorText } from './distributionErrorText'

/** All the team's distributions. Of refreshes that overlap, the newest counts. */
export function useDistributionList() {
  const items = shallowRef<readonly DistributionSummary[]>([])
  const isLoading = ref(true)
  const error = ref('')
  let latestRequest = 0

  /** The list on screen stays meanwhile, and after a failure. */
  async function refresh(): Promise<void> {
    const request = ++latestRequest
    const isLatest = () => request === latestRequest
    isLoading.value = items.value.length === 0
    const result = await askCloud('读取模板分发列表失败', () => gatherPages(isLatest))
    if (!isLatest()) return
    if (result.ok) items.value = result.value
    error.value = result.ok ? '' : distributionErrorText(result.code)
    isLoading.value = false
  }

  return { items, isLoading, error, refresh }
}

/** Ends also when the service repeats its cursors or its pages. */
async function gatherPages(isWanted: () => boolean): Promise<CloudResult<DistributionSummary[]>> {
  const gathered = new Map<string, DistributionSummary>()
  const followed = new Set<string>()
  let query: { cursor: string } | undefined
  while (isWanted()) {
    const page = await api.cloud.distributions.list(query)
    if (!page.ok) return page
    const countBefore = gathered.size
    for (const item of page.value.items) gathered.set(item.id, item)
    const cursor = page.value.nextCursor
    if (cursor === null || followed.has(cursor) || gathered.size === countBefore) break
    followed.add(cursor)
    query = { cursor }
  }
  return ok([...gathered.values()])
}
