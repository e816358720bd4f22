import { computed, shallowRef, watch } from 'vue'
import { computeTaskBanner, surplusText, type RevisionVersions } from '@/core/cloudRules/taskBanner'
import { piecesOfOrder } from '@/core/printLogs/cloudRecord'
import { useCloud } from '@/stores/cloud/useCloud'
import { usePrintStore } from '@/stores/print/printStore'
import { isAllOut } from '@/stores/printLog/isAllOut'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'

/** What has become of the open task since it was opened. */
export function useTaskBanner() {
  const cloud = useCloud()
  const print = usePrintStore()
  const project = useProjectStore()
  const printerPolicy = usePrinterPolicyStore()
  const sheet = useSheetStore()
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
  const ownPieces = computed(() => piecesOfOrder(project.printLogs))
  /** That a new version, whose table is whole again, asks for once more. */
  const printedBefore = computed(() => {
    const { plannedPieces, printedPieces = 0 } = latest.value ?? {}
    return plannedPieces ? Math.max(ownPieces.value, printedPieces) : 0
  })

  const surplus = computed(() => {
    if (!latest.value || banner.value || printerPolicy.printBlock) return null
    const due = sheet.totalPieces * print.selectedTemplates.length
    const text = surplusText(latest.value, ownPieces.value, due)
    return text && (isAllOut() || isStopped()) ? null : text
  })

  /** Its user decides only at the start whether he prints the rest, or all of it again. */
  function isStopped(): boolean {
    const last = project.printLogs.findLast(({ reprintOf }) => reprintOf === null)
    return last !== undefined && last.status !== 'completed' && last.submittedPieces > 0
  }

  return { openTask, banner, printedBefore, surplus }
}
