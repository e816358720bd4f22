import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { contentAuthority } from '@/core/document/cloudSource'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { useProjectStore } from '../project/projectStore'

/** A newer revision of the open shared template, and what keeps it from being opened. */
export const useSharedAutoSwitchState = defineStore('sharedAutoSwitch', () => {
  const project = useProjectStore()
  const sharedTemplates = useSharedTemplates()

  const update = computed(() => {
    const { cloudSource: cloud, sharedTemplateUpdate: known } = project
    // With its account: a file on the desktop is opened by the next one too, who decides anew.
    return known && { ...known, key: `${contentAuthority({ cloud })}:${known.latestRevision}` }
  })

  const latestReady = computed(() => {
    if (!update.value || project.sharedTemplate?.status !== 'active') return false
    const { distributionId, latestRevision } = update.value
    const item = sharedTemplates.items.find(({ id }) => id === distributionId)
    return item?.status === 'active' && item.revision === latestRevision && item.latestCached
  })

  /** As of the last check. */
  const pendingWork = ref(false)

  return { update, latestReady, pendingWork }
})
