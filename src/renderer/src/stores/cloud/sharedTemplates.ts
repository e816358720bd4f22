import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { SharedTemplateItem } from '@bridge/cloud/contentRecords'
import type { Cancel } from '@bridge/subscriptions'
import { brand } from '@brands/registry'
import { sharedOpenErrorText } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { useProjectStore } from '../project/projectStore'
import type { CloudOpenResult } from '../project/cloud/cloudContract'
import { withFallback, CANCELLED } from './cloudCalls'
import { canOpenSharedTemplates } from './cloudGates'
import { latestList } from './latestList'

type SharedOpenOutcome =
  Extract<CloudOpenResult, { ok: true }> | { ok: false; message: string | null }

/** The shared templates that the current print operator has received. `useCloud` feeds it. */
export const useSharedTemplates = defineStore('sharedTemplates', () => {
  const project = useProjectStore()
  const list = latestList('读取共享模板列表失败', () => api.cloud.distributions.listShared())
  /** Account and user; null while shared templates are not allowed. */
  let owner: string | null = null
  let lastSyncedAt: string | null = null
  let unsubscribe: Cancel | null = null

  async function refresh(): Promise<void> {
    await list.refresh()
  }

  function handleState(state: CloudState): void {
    const nextOwner = ownerOf(state)
    if (nextOwner === null) return forget()
    if (nextOwner === owner && state.lastSyncedAt === lastSyncedAt) return
    if (nextOwner !== owner) list.clear()
    owner = nextOwner
    lastSyncedAt = state.lastSyncedAt
    void refresh()
  }

  function forget(): void {
    owner = null
    list.clear()
  }

  function start(): void {
    try {
      unsubscribe ??= api.cloud.distributions.onSharedEvent(() => {
        if (owner !== null) void refresh()
      })
    } catch (error) {
      writeLog('error', '订阅共享模板事件失败', error)
    }
  }

  function stop(): void {
    unsubscribe?.()
    unsubscribe = null
    forget()
  }

  function openWith(logMessage: string, opening: () => Promise<CloudOpenResult>) {
    return withFallback<SharedOpenOutcome>(
      logMessage,
      async () => {
        const result = await opening()
        // Opening marks it as seen, and may have fetched it.
        void refresh()
        if (result.ok) return result
        if (result.code === 'CANCELLED') return CANCELLED
        return { ok: false, message: sharedOpenErrorText(result.code) }
      },
      { ok: false, message: sharedOpenErrorText('INTERNAL_ERROR') },
    )
  }

  return {
    items: computed(() => list.items.value),
    loaded: computed(() => list.loaded.value),
    error: computed(() => list.errorCode.value && sharedOpenErrorText(list.errorCode.value)),
    refresh,
    handleState,
    start,
    stop,
    /** Wherever it is opened from, there is one copy of it: the file on the desktop, in that product. */
    open(distributionId: string) {
      const { status = 'active' } = list.items.value.find(({ id }) => id === distributionId) ?? {}
      const desktop = isReceivedOntoDesktop({ status }) ? 'receive' : undefined
      return openWith('打开共享模板失败', () =>
        project.openCloudDistribution(distributionId, undefined, desktop),
      )
    },
    switchToLatest: () =>
      openWith('切换共享模板版本失败', () => project.switchSharedTemplateToLatest()),
  }
})

/** A disabled one is only looked at. */
export function isReceivedOntoDesktop({ status }: Pick<SharedTemplateItem, 'status'>): boolean {
  return brand.features.sharedOntoDesktop && status === 'active'
}

function ownerOf(state: CloudState): string | null {
  const { identity, session } = state
  if (identity.kind !== 'account' || !canOpenSharedTemplates(state)) return null
  return `${identity.accountKey}/${session?.user.id}`
}
