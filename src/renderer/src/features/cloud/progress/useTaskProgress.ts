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
  isRefused?: boolean
}

const NOTHING: Report = { progress: null, records: [], error: '' }

/** The tasks to choose from, and what the service knows of the chosen one. */
export function useTaskProgress() {
  const cloud = useCloud()
  const taskId = ref(cloud.progressTaskId ?? '')
  const latestReport = shallowRef({ taskId: '', ...NOTHING })
  let latestRequest = 0
  let isReading = false

  /** Null while it is awaited: figures of another task must never stand under this one's name. */
  const report = computed((): Report | null => {
    if (!cloud.tasksLoaded) return null
    if (taskId.value === '') return NOTHING
    return latestReport.value.taskId === taskId.value ? latestReport.value : null
  })

  const tasks = computed(() => sortTasks(cloud.tasks.filter(({ status }) => status !== 'revoked')))

  watch(
    tasks,
    (choices) => {
      if (!choices.some(({ id }) => id === taskId.value)) taskId.value = choices[0]?.id ?? ''
    },
    { immediate: true },
  )
  watch(taskId, load, { immediate: true })
  watch(
    () => cloud.state?.lastSyncedAt,
    () => {
      const latest = latestReport.value
      // A refusal brings a sync of its own, which would bring the next refusal.
      if (isReading) return
      if (latest.isRefused) latestReport.value = { ...latest, isRefused: false }
      else void load(taskId.value)
    },
  )
  if (!cloud.tasksLoaded) void cloud.refreshTasks()

  async function load(id: string): Promise<void> {
    const request = ++latestRequest
    isReading = id !== ''
    if (!isReading) return
    const earlier = report.value ?? NOTHING
    const thrown = { ...earlier, error: cloudGenericError }
    const answer = await withFallback('读取任务进度失败', () => readReport(id, earlier), thrown)
    if (request !== latestRequest) return
    isReading = false
    latestReport.value = { ...answer, taskId: id }
  }

  return { tasks, taskId, report }
}

/** What was read earlier stays where this fails. */
async function readReport(taskId: string, earlier: Report): Promise<Report> {
  const [progress, page] = await Promise.all([
    api.cloud.getProgress(taskId),
    api.cloud.listPrintRecords(taskId),
  ])
  const failures = [progress, page].flatMap((answer) => (answer.ok ? [] : answer.code))
  const [failure] = failures
  return {
    progress: progress.ok ? progress.value : earlier.progress,
    records: page.ok ? page.value.items : earlier.records,
    error: failure ? cloudErrorText(failure, 'sync') : '',
    isRefused: failures.some((code) => code === 'FORBIDDEN' || code === 'SCOPE_FORBIDDEN'),
  }
}
