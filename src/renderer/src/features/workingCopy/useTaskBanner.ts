import { computed, shallowRef, watch } from 'vue'
import { computeTaskBanner, type RevisionVersions } from '@/core/cloudRules/taskBanner'
import { useCloud } from '@/stores/cloud/useCloud'
import { useProjectStore } from '@/stores/project/projectStore'

/** What has become of the open task since it was opened. */
export function useTaskBanner() {
  const cloud = useCloud()
  const project = useProjectStore()
  const openTask = computed(() =>
    project.cloudSource?.kind === 'task' ? project.cloudSource : null,
  )
  const latest = computed(() => cloud.tasks.find(({ id }) => id === openTask.value?.taskId))
  const openVersions = shallowRef<RevisionVersions | null>(null)

  watch(
    [() => openTask.value?.taskId, () => openTask.value?.revision, () => latest.value?.revision],
    async ([taskId, revision, latestRevision], _, onCleanup) => {
      let isCurrent = true
      onCleanup(() => (isCurrent = false))
      openVersions.value = null
      if (!taskId || !revision || !latestRevision || latestRevision <= revision) return
      const versions = await cloud.readOpenRevisionVersions(taskId, revision)
      if (isCurrent) openVersions.value = versions
    },
    { immediate: true },
  )

  const banner = computed(() => computeTaskBanner(openTask.value, latest.value, openVersions.value))
  return { openTask, banner }
}
