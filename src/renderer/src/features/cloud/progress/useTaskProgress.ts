import { computed, ref, shallowRef, watch } from 'vue'
import type { PrintRecordView, TaskProgress } from '@contract/index'
import { sortTasks } from '@/core/cloudRules/listOrder'
import { withFallback } from '@/stores/cloud/cloudCalls'
import { useCloud } from '@/stores/cloud/useCloud'
import { cloudErrorText, cloudGenericError } from '@/utils/errorMessages'

interface Report {
  progress: TaskProgress | null
  /** The first page only. */
  records: readonly PrintRecordView[]
  error: string
}

const NOTHING: Report = { progress: null, records: [], error: '' }

/** The tasks to choose from, and what the service knows of the chosen one. */
export function useTaskProgress() {
  const cloud = useCloud()
  const taskId = ref(cloud.progressTaskId ?? '')
  /** Null while it is awaited. */
  const report = shallowRef<Report | null>(null)
  let latestRequest = 0

  const tasks = computed(() => sortTasks(cloud.tasks.filter(({ status }) => status !== 'revoked')))

  watch(
    tasks,
    (choices) => {
      if (!choices.some(({ id }) => id === taskId.value)) taskId.value = choices[0]?.id ?? ''
    },
    { immediate: true },
  )
  watch(taskId, load, { immediate: true })
  if (!cloud.tasksLoaded) void cloud.refreshTasks()

  async function load(id: string): Promise<void> {
    const request = ++latestRequest
    // The figures of the task before must never stand under this one's name.
    report.value = id === '' ? NOTHING : null
    if (id === '') return
    const thrown = { ...NOTHING, error: cloudGenericError }
    const answer = await withFallback('读取任务进度失败', () => readReport(id), thrown)
    if (request === latestRequest) report.value = answer
  }

  return { tasks, taskId, report: computed(() => (cloud.tasksLoaded ? report.value : null)) }
}

async function readReport(taskId: string): Promise<Report> {
  const [progress, page] = await Promise.all([
    api.cloud.getProgress(taskId),
    api.cloud.listPrintRecords(taskId),
  ])
  if (!progress.ok) return { ...NOTHING, error: cloudErrorText(progress.code, 'sync') }
  return page.ok
    ? { progress: progress.value, records: page.value.items, error: '' }
    : { progress: progress.value, records: [], error: cloudErrorText(page.code, 'sync') }
}
