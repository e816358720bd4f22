import { computed, shallowRef, watch } from 'vue'
import { computeTaskBanner, surplusText, type RevisionVersions } from '@/core/cloudRules/taskBanner'
import { piecesOfOrder } from '@/core/printLogs/cloudRecord'
import { useCloud } from '@/stores/cloud/useCloud'
import { usePrintStore } from '@/stores/print/printStore'
import { sheetLabels } from '@/stores/print/sheetLabels'
import { stoppedRest } from '@/stores/print/stoppedJob'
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
    const task = latest.value
    if (!task || banner.value || printerPolicy.printBlock) return null
    const textFor = (due: number) => surplusText(task, ownPieces.value, due)
    const all = sheet.totalPieces * print.selectedTemplates.length
    // Rows are looked at only where others have printed.
    return textFor(all) && !isAllOut() ? textFor(offeredRest() ?? all) : null
  })

  /** What the next start offers of a stopped job. */
  function offeredRest(): number | undefined {
    const { selectedTemplates: templates } = print
    const [template] = templates
    if (!template) return undefined
    // Tells of each changed quantity, also where the total stays.
    void sheet.isPrinted(0)
    const source = sheetLabels({ ...template, label: project.label })
    return stoppedRest({ source, templateId: template.id, templates, reprintOf: null })?.pieces
  }

  return { openTask, banner, printedBefore, surplus }
}
