import { storeToRefs } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { scene } from '@/config/scene'
import { SETTINGS_ROOTS } from '@/config/settingsRoots'
import { isWorkingCopy, readCloudSource } from '@/core/document/cloudSource'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { JsonRecord } from '@/core/document/jsonRecord'
import { letterColumns } from '@/core/document/letterColumns'
import type {
  LabelLayout,
  PrintLog,
  Project,
  ProjectMeta,
  SharedLink,
} from '@/core/document/records'
import { fileNameOf, fileTitleOf } from '@/core/filePath'
import { clone } from '@/core/identifiers'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useProjectLife } from './projectLife'

export type ProjectDocument = ReturnType<typeof createProjectDocument>

const DOCUMENT_KEYS: readonly string[] = [
  'version',
  'meta',
  'label',
  'templates',
  'activeTemplateId',
  'sheet',
  'printConfig',
  'printLogs',
]

/**
 * The open document. Its templates and its sheet live in their own stores; here is the rest of the
 * file, and the way in and out for the whole.
 */
export function createProjectDocument() {
  const templateStore = useTemplateStore()
  const sheetStore = useSheetStore()
  const empty = createEmptyProject()
  templateStore.setTemplates(empty.templates, empty.activeTemplateId)

  const loadId = ref<string>(crypto.randomUUID())
  const filePath = ref<string | null>(null)
  const version = ref(empty.version)
  const meta = shallowRef<Readonly<ProjectMeta>>(empty.meta)
  const printLogs = shallowRef<readonly PrintLog[]>(empty.printLogs)
  const sharedLink = shallowRef<SharedLink | null>(null)
  /** Print jobs that were booked since the last save. */
  const unsavedJobs = new Set<string>()
  /** The label of templates without their own. */
  const legacyLabel = shallowRef(empty.label)
  /** Keys of the file that this version, or this store, does not know. They go back into it. */
  const extensions = shallowRef<JsonRecord>({})

  const cloudSource = computed(() => readCloudSource(extensions.value.cloud))
  // At the start a working copy can be here before the policy that locks it.
  templateStore.fixBindingsWhile(() => isWorkingCopy(cloudSource.value))

  /** Copies of cloud content all have one file name, but for those on the desktop. */
  const isNamedAlike = computed(
    () => isWorkingCopy(cloudSource.value) && extensions.value.receivedSharedDesktop !== true,
  )

  const label = computed({
    get: () => templateStore.activeTemplate?.label ?? legacyLabel.value,
    set(layout: LabelLayout) {
      legacyLabel.value = clone(layout)
      templateStore.setActiveTemplateLabel(layout)
    },
  })

  /** Says how the templates were taken. */
  function load(given: Project) {
    const project = letterColumns(given)
    loadId.value = crypto.randomUUID()
    void settleJobs()
    unsavedJobs.clear()
    extensions.value = extensionsOf(project)
    version.value = project.version
    meta.value = project.meta
    legacyLabel.value = project.label
    let result = { blankTemplateCreated: false, activeTemplateRepaired: false }
    // Matched with the columns of the sheet before, the templates would be bound to wrong ones.
    templateStore.holdBindingChecks(() => {
      result = templateStore.setTemplates(project.templates, project.activeTemplateId)
      sheetStore.setSheet(project.sheet)
      sheetStore.setPrintConfig(project.printConfig)
    })
    printLogs.value = project.printLogs
    return result
  }

  /** False: it is booked already. */
  function noteBookedJob(jobId: string): boolean {
    const isNew = !unsavedJobs.has(jobId) && !printLogs.value.some(({ id }) => id === jobId)
    unsavedJobs.add(jobId)
    return isNew
  }

  /**
   * No later opening brings them back: they were saved, or their user leaves his file without a save. A
   * copy of cloud content is the program's own, and knows what it has printed all the same.
   */
  async function settleJobs(
    jobIds = isWorkingCopy(cloudSource.value) ? [] : [...unsavedJobs],
  ): Promise<void> {
    for (const jobId of jobIds) unsavedJobs.delete(jobId)
    if (jobIds.length > 0) await api.print.settleJobs(jobIds).catch(() => {})
  }

  function snapshot(): Project {
    // The sheet is a copy already, and a record is replaced, never changed: to copy all their rows
    // once more would stop the page.
    const project = clone({ ...outline(), sheet: null, printLogs: null })
    return { ...project, sheet: sheetStore.getSheet(), printLogs: [...printLogs.value] }
  }

  /** Without the sheet's rows. The other records are the stores' own. */
  function outline() {
    return {
      ...extensions.value,
      version: version.value,
      meta: { ...meta.value, updatedAt: timeAfter(meta.value.updatedAt) },
      label: label.value,
      templates: [...templateStore.templates],
      activeTemplateId: templateStore.activeTemplateId,
      sheet: sheetStore.getFrame(),
      printConfig: sheetStore.printConfig,
      printLogs: [...printLogs.value],
    }
  }

  return {
    loadGeneration: storeToRefs(useProjectLife()).generation,
    loadId,
    filePath,
    /** The name that the screen shows. */
    fileName: computed(
      () =>
        (isNamedAlike.value && meta.value.name.trim()) ||
        fileNameOf(filePath.value ?? '') ||
        scene.untitledFileName,
    ),
    /** What others are to call it: local projects have no name but their file's. */
    name: computed(() =>
      filePath.value && !isWorkingCopy(cloudSource.value)
        ? fileTitleOf(filePath.value)
        : meta.value.name,
    ),
    version,
    meta,
    printLogs,
    unsavedJobs,
    noteBookedJob,
    settleJobs,
    sharedLink,
    extensions,
    cloudSource,
    label,
    load,
    snapshot,
    outline,
  }
}

/** Old files carry the settings of the computer that wrote them; those must not travel on. */
function extensionsOf(project: Project): JsonRecord {
  const extensions = Object.entries(project).filter(
    ([key]) => !DOCUMENT_KEYS.includes(key) && !SETTINGS_ROOTS.includes(key),
  )
  return Object.fromEntries(extensions)
}

/**
 * Later than the saved time even if that lies in the future: a backup is offered after a crash only
 * when it is newer than its file.
 */
function timeAfter(savedTime: string): string {
  const saved = Date.parse(savedTime)
  const now = Date.now()
  return new Date(Number.isNaN(saved) ? now : Math.max(now, saved + 1)).toISOString()
}
