import { ref, shallowRef } from 'vue'
import type { DistributionUsageSummary } from '@contract/index'
import { formatDateTime } from '@/core/cloudRules/cloudTimes'
import { usageRow, type UsageDisplayRow } from '@/core/cloudRules/usageRow'
import { askCloud } from '@/stores/cloud/cloudCalls'
import { distributionErrorText } from '../distributionErrorText'

/** What was printed from a distribution: the totals, and the records page by page. */
export function useDistributionUsage(distributionId: string) {
  const { getUsageSummary, listUsage } = api.cloud.distributions
  const summary = shallowRef<DistributionUsageSummary | null>(null)
  const rows = shallowRef<readonly UsageDisplayRow[]>([])
  const nextCursor = ref<string | null>(null)
  const isLoading = ref(true)
  const isLoadingMore = ref(false)
  const error = ref('')

  void open()

  async function open(): Promise<void> {
    const [totals] = await Promise.all([
      askCloud('读取使用汇总失败', () => getUsageSummary(distributionId)),
      loadPage(),
    ])
    if (totals.ok) summary.value = totals.value
    else error.value ||= distributionErrorText(totals.code)
    isLoading.value = false
  }

  /** A failure keeps the cursor, so that the same page is asked for again. */
  async function loadPage(query?: { cursor: string }): Promise<void> {
    error.value = ''
    const page = await askCloud('读取使用记录失败', () => listUsage(distributionId, query))
    if (!page.ok) return void (error.value = distributionErrorText(page.code))
    rows.value = [...rows.value, ...page.value.items.map((item) => usageRow(item, formatDateTime))]
    nextCursor.value = page.value.nextCursor
  }

  async function loadMore(): Promise<void> {
    if (nextCursor.value === null || isLoadingMore.value) return
    isLoadingMore.value = true
    await loadPage({ cursor: nextCursor.value })
    isLoadingMore.value = false
  }

  return { summary, rows, nextCursor, isLoading, isLoadingMore, error, loadMore }
}
