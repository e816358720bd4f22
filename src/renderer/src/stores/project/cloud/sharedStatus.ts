/*
 * Tracks whether the shared template that is open is still listed at the office and whether a
 * newer revision exists. The record is replaced as a whole, by code that has just opened a package
 * or by the listing fetched here, and the offer of an update is computed from it. Following the
 * source drops a record that no longer fits and subscribes to events, which in turn trigger a new
 * listing. After a stop, following the source again subscribes anew.
 */
import { computed, shallowRef } from 'vue'
import type { SharedTemplateItem } from '@bridge/cloud/contentRecords'
import type { Cancel } from '@bridge/subscriptions'
import { isSharedRevision, type SharedSource } from '@/core/document/cloudSource'
import type { ProjectDocument } from '../projectDocument'
import { logFailure } from '../projectLog'
import type { OpenedSharedTemplate, SharedTemplateUpdate } from './cloudContract'

/** How the open shared template stands at the office: still active, and still the newest? */
export function createSharedStatus({ cloudSource, meta }: ProjectDocument) {
  const sharedTemplate = shallowRef<OpenedSharedTemplate | null>(null)
  let unsubscribe: Cancel | null = null

  const sharedTemplateUpdate = computed((): SharedTemplateUpdate | null => {
    if (!sharedTemplate.value) return null
    const { distributionId, openedRevision, latestRevision, status } = sharedTemplate.value
    // Opened 3 with latest 3 gives null, and latest 4 gives an update from 3 to 4. A removed
    // template offers none, whatever its numbers.
    if (status === 'removed' || latestRevision <= openedRevision) return null
    return { distributionId, openedRevision, latestRevision }
  })

  function followSource(): void {
    const source = cloudSource.value
    const known = sharedTemplate.value
    // Another revision of the same distribution counts as a misfit too, since openedRevision would
    // be wrong. For a source that is not shared the refresh returns at once, and the record stays
    // null.
    if (!known || !isSharedRevision(source, known.distributionId, known.openedRevision)) {
      sharedTemplate.value = null
      void refreshSharedTemplate()
    }
    if (source?.kind === 'shared') watchSharedEvents()
  }

  async function refreshSharedTemplate(): Promise<void> {
    const source = cloudSource.value
    if (source?.kind !== 'shared') return
    try {
      const answer = await api.cloud.distributions.listShared()
      if (!answer.ok) return
      // Another project may have been opened while the list was on its way, and this answer must
      // not replace that one's record.
      if (!isSharedRevision(cloudSource.value, source.distributionId, source.revision)) return
      const item = answer.value.find(({ id }) => id === source.distributionId)
      sharedTemplate.value = item
        ? listed(source, item)
        : removed(source, sharedTemplate.value?.name ?? meta.value.name)
    } catch (error) {
      logFailure('读取共享模板状态', error)
    }
  }

  function watchSharedEvents(): void {
    try {
      // Repeated calls keep the one subscription. The handler reads the source when the event
      // arrives, so it need not be renewed for another template.
      unsubscribe ??= api.cloud.distributions.onSharedEvent(({ distributionId }) => {
        const source = cloudSource.value
        if (source?.kind !== 'shared' || source.distributionId !== distributionId) return
        void refreshSharedTemplate()
      })
    } catch (error) {
      logFailure('订阅共享模板事件', error)
    }
  }

  function stop(): void {
    unsubscribe?.()
    unsubscribe = null
  }

  return { sharedTemplate, sharedTemplateUpdate, followSource, refreshSharedTemplate, stop }
}

function listed(source: SharedSource, item: SharedTemplateItem): OpenedSharedTemplate {
  return {
    distributionId: item.id,
    name: item.name,
    openedRevision: source.revision,
    latestRevision: item.revision,
    status: item.status,
    limits: { ...item.limits },
  }
}

/**
 * With no listing to go by, the opened revision stands as the latest and all three limits forbid.
 */
function removed({ distributionId, revision }: SharedSource, name: string): OpenedSharedTemplate {
  return {
    distributionId,
    name,
    openedRevision: revision,
    latestRevision: revision,
    status: 'removed',
    limits: { allowQtyEdit: false, allowCellEdit: false, allowExport: false },
  }
}
