import { computed, ref, shallowRef } from 'vue'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { MAX_PUBLISHED_NAME_LENGTH } from '@/config/cloudLimits'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { cutText } from '@/core/cutText'
import { loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import { withFallback } from '@/stores/cloud/cloudCalls'
import { useCloud } from '@/stores/cloud/useCloud'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { until } from '@/stores/until'
import { cloudErrorText, cloudGenericError } from '@/utils/errorMessages'
import { contentSourceAllowed, defaultContentSource, projectNameOf } from '../content/contentSource'
import { storageQuotaTexts } from '../content/contentTexts'
import type { VersionChoice } from '../content/versionChoice'
import { clearWhenMended } from '../parts/formError'
import { projectProblem, versionsProblem } from './contentProblems'
import { publishProject, publishVersions, type Addressing } from './publishTask'
import { usePublishTargets } from './usePublishTargets'

type Answer = CloudResult<PublishedTask>

const { publish: texts, publishSource } = scene.cloud
/** The upload tells nothing of its progress: the bar shows the stage. */
const PERCENT = { packing: 15, uploading: 45, answered: 90, done: 100 }

/** One opening of the publish dialog, which publishes once at most. */
export function usePublishForm() {
  const cloud = useCloud()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const targets = usePublishTargets()
  const typedName = ref<string | null>(null)
  const source = ref(defaultContentSource(cloud.state))
  const templateId = ref(project.activeTemplateId)
  const versionChoice = shallowRef<VersionChoice | null>(null)
  const qtyMode = ref<TaskPublishRequest['qtyMode']>('dataset')
  const note = ref('')
  const isLoading = ref(true)
  const isPublishing = ref(false)
  const percent = ref(0)
  const error = ref('')
  const success = ref('')
  let appVersion = ''
  const isSameProject = sameProject()
  /** What is on its way keeps it when another project opens. */
  let sentName = ''

  /** The open project has nothing to do with an order that is sent again. */
  const proposedName = computed(() => {
    if (!isSameProject()) return sentName
    const choice = source.value === 'versions' ? versionChoice.value : null
    return cutText(choice?.datasetName ?? projectNameOf(project), MAX_PUBLISHED_NAME_LENGTH)
  })
  const taskName = computed({
    get: () => typedName.value ?? proposedName.value,
    set: (name) => (typedName.value = name),
  })
  const isAllowed = computed(() => ({
    // Without a list of rights it is the service that decides.
    project: !cloud.state?.permissions || contentSourceAllowed(cloud.state, 'project'),
    versions: contentSourceAllowed(cloud.state, 'versions'),
  }))
  const hasQtyColumn = computed(() => {
    const { columns, printConfig } = sheet
    const { qtyColumnKey } = printConfig
    const content = source.value === 'project' ? { columns, qtyColumnKey } : versionChoice.value
    return !content || content.columns.some(({ key }) => key === content.qtyColumnKey)
  })
  const blankWarning = computed(() => {
    if (qtyMode.value !== 'blank') return ''
    if (!hasQtyColumn.value) return texts.blankWithoutColumn
    const blockedPoints = targets.selectedPoints.value.filter(({ allowQtyEdit }) => !allowQtyEdit)
    if (blockedPoints.length === 0) return ''
    return texts.blankBlocked(blockedPoints.map(({ name }) => name).join('、'))
  })
  /** Whether leaving would drop what was written or ticked; a source is soon chosen again. */
  const isChanged = computed(
    () =>
      !isPublishing.value &&
      success.value === '' &&
      (taskName.value !== proposedName.value ||
        note.value !== '' ||
        targets.selectedPointIds.size > 0),
  )
  const submitDisabled = computed(
    () =>
      isLoading.value ||
      isPublishing.value ||
      blankWarning.value !== '' ||
      !isAllowed.value[source.value] ||
      (source.value === 'versions' && versionChoice.value === null),
  )

  clearWhenMended(error, formProblem)
  void load().finally(() => (isLoading.value = false))

  async function load(): Promise<void> {
    error.value = ''
    error.value = await withFallback('读取发布对象失败', loadTargets, cloudGenericError)
  }

  /** Answers the text of what failed. */
  async function loadTargets(): Promise<string> {
    const [points, users, { version }] = await Promise.all([
      api.cloud.team.listPrintPoints(),
      api.cloud.team.listUsers(),
      api.system.getAppVersion(),
      // The check of what is published needs it.
      loadBarcodeEncoder(),
    ])
    appVersion = version
    if (users.ok) targets.users.value = users.value
    // An account that may not list people publishes by print point.
    else if (users.code !== 'FORBIDDEN') return cloudErrorText(users.code, 'sync')
    if (!points.ok) return cloudErrorText(points.code, 'sync')
    // The last to arrive: without them the button reads both lists again.
    targets.points.value = points.value
    return ''
  }

  async function publish(): Promise<void> {
    if (isPublishing.value) return
    // The line was down: there was nothing to tick yet.
    if (!targets.points.value) return load()
    error.value = formProblem()
    if (error.value) return
    const choice = versionChoice.value
    if (source.value === 'project') {
      const choices = { templateId: templateId.value, appVersion }
      await run((task) => publishProject(project, sheet, choices, task), texts.packFailed)
    } else if (choice) {
      await run((task) => publishVersions(choice, task), cloudGenericError)
    }
  }

  function formProblem(): string {
    if (taskName.value.trim() === '') return texts.nameRequired
    if (targets.selectedPointIds.size === 0) return texts.chooseTarget
    if (source.value === 'versions') {
      return versionChoice.value
        ? versionsProblem(versionChoice.value)
        : publishSource.chooseVersions
    }
    const template = project.templates.find(({ id }) => id === templateId.value)
    return template && appVersion !== '' ? projectProblem(template, sheet) : texts.packFailed
  }

  async function run(send: (task: Addressing) => Promise<Answer>, thrownText: string) {
    // The form stays editable meanwhile: what is reported is what was sent.
    const task: Addressing = {
      name: taskName.value.trim(),
      qtyMode: qtyMode.value,
      assignments: targets.assignments(),
      ...(note.value.trim() && { note: note.value.trim() }),
    }
    sentName = task.name
    isPublishing.value = true
    percent.value = PERCENT.packing
    const result = await withFallback<Answer | null>(
      '发布任务失败',
      async () => {
        // Half of a long undo is nobody's order.
        await until(() => !sheet.historyBusy)
        percent.value = PERCENT.uploading
        return useActivityStore().arrivalOf(send(task))
      },
      null,
    )
    percent.value = PERCENT.answered
    if (!result) error.value = thrownText
    else if (result.ok) await finish(task.assignments.length)
    else if (result.code === 'STORAGE_QUOTA_EXCEEDED') error.value = storageQuotaTexts.exceeded
    else error.value = cloudErrorText(result.code, 'publish')
    isPublishing.value = false
  }

  async function finish(pointCount: number): Promise<void> {
    percent.value = PERCENT.done
    success.value = texts.success(pointCount)
    toast.success(success.value)
    await cloud.refreshTasks()
  }

  return {
    targets,
    taskName,
    source,
    templateId,
    versionChoice,
    qtyMode,
    note,
    isLoading,
    isPublishing,
    percent,
    error,
    success,
    isAllowed,
    blankWarning,
    isChanged,
    submitDisabled,
    publish,
  }
}
