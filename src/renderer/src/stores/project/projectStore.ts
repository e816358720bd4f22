import { defineStore } from 'pinia'
import { computed, onScopeDispose, watch, type ComputedRef, type Ref } from 'vue'
import { scene } from '@/config/scene'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { boundProductFiles } from './boundProductFiles'
import { workingCopies } from './cloud/workingCopies'
import { conflictAnswers } from './conflictAnswers'
import { diskChecks } from './diskChecks'
import { diskReading } from './diskReading'
import { leaving } from './leaving'
import { opening } from './opening'
import { printLogColumns } from './printLogColumns'
import { productLinking } from './productLinking'
import { createProjectContext } from './projectContext'
import type { ProjectActions, ProjectState, WritableProjectState } from './projectContract'
import { recovery } from './recovery'
import { reloading } from './reloading'
import { windowLife } from './windowLife'
import { saving as createSaving } from './saving'
import { showing } from './applyProject'
import { startUp } from './startUp'
import { templateOpening } from './templateOpening'

type ProjectStoreSetup = ProjectActions & {
  [Field in keyof ProjectState]: ComputedRef<ProjectState[Field]>
} & { [Field in keyof WritableProjectState]: Ref<WritableProjectState[Field]> }

/** The open project: its document, its file and whatever opens, saves or replaces it. */
export const useProjectStore = defineStore('project', (): ProjectStoreSetup => {
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const context = createProjectContext()
  const { lifecycle, document, changes, guards, autosave, failures, notices, recent } = context
  const { disk, conflict, cloud } = context

  const reading = diskReading(context)
  const { applyProject, selectModeAfterProjectOpen } = showing(context)
  const saving = createSaving(context)
  const leaveProject = leaving(context, saving)
  const backups = recovery(context)
  const reloadFromDisk = reloading(context, { ...reading, ...backups, applyProject })
  const common = { ...reading, ...backups, applyProject, selectModeAfterProjectOpen, leaveProject }
  const { actions: cloudActions, ...received } = workingCopies(context, { ...common, ...saving })
  const openings = opening(context, { ...common, ...received, ...templateOpening(context, common) })
  const starting = startUp(context, { ...common, ...received })
  const linking = productLinking(context)
  const run = windowLife(context, { ...common, ...starting, ...openings })

  const title = computed(() =>
    scene.projectWindowTitle(document.fileName.value, changes.isDirty.value),
  )
  watch(
    title,
    () => {
      if (!lifecycle.initialized.value) return
      api.window.setProjectTitle(document.fileName.value, changes.isDirty.value).catch(() => {})
    },
    { flush: 'sync' },
  )
  printLogColumns(context)
  onScopeDispose(run.dispose)

  return {
    filePath: computed(() => document.filePath.value),
    fileName: document.fileName,
    name: document.name,
    title,
    isDirty: computed(() => changes.isDirty.value),
    busy: computed(() => lifecycle.busy.value),
    initialized: computed(() => lifecycle.initialized.value),
    unavailable: computed(() => lifecycle.busy.value || !lifecycle.initialized.value),
    loadGeneration: computed(() => document.loadGeneration.value),
    loadId: computed(() => document.loadId.value),
    version: computed(() => document.version.value),
    meta: computed(() => document.meta.value),
    label: document.label,
    templates: computed(() => templates.templates),
    activeTemplateId: computed(() => templates.activeTemplateId),
    printConfig: computed(() => sheet.printConfig),
    printLogs: document.printLogs,
    cloudSource: document.cloudSource,
    sharedTemplate: computed(() => cloud.status.sharedTemplate.value),
    sharedTemplateUpdate: cloud.status.sharedTemplateUpdate,
    desktopUpdateRevision: computed(() => cloud.desktopNotice.desktopUpdateRevision.value),
    sharedLink: computed(() => document.sharedLink.value),
    recentFiles: computed(() => recent.recentFiles.value),
    preferenceError: computed(() => recent.preferenceError.value),
    warnings: computed(() => notices.warnings.value),
    versionTooNew: computed(() => notices.versionTooNew.value),
    errorCode: failures.errorCode,
    errorMessage: failures.errorMessage,
    autosaveError: computed(() => autosave.autosaveError.value),
    autosaveReason: autosave.autosaveReason,
    saveBlocked: computed(() => guards.saveBlocked.value),
    saveAllowed: guards.saveAllowed,
    saveGuardMessage: guards.saveGuardMessage,
    lastSaveIssue: computed(() => saving.lastSaveIssue.value),
    diskBaseline: computed(() => disk.baseline.value),
    diskChanged: computed(() => disk.changed.value),
    diskCheckPending: computed(() => disk.isCheckPending.value),
    diskConflict: conflict.kind,
    diskConflictFileName: conflict.fileName,
    resolvingDiskConflict: computed(() => conflict.isResolving.value),

    initialize: run.initialize,
    dispose: run.dispose,
    requestClose: run.requestClose,
    newProject: openings.newProject,
    openProject: openings.openProject,
    ...cloudActions,
    save: saving.save,
    saveAs: saving.saveAs,
    autosaveNow: autosave.autosaveNow,
    backUpBehind: autosave.backUpBehind,
    startAutosave: autosave.startAutosave,
    ...diskChecks(context, { ...reading, reloadFromDisk }),
    ...conflictAnswers(context, { ...reading, reloadFromDisk, saving }),
    ...linking,
    ...boundProductFiles(context, linking),
    ignoreDiskChange: disk.ignore,
    markDirty: changes.markDirty,
    clearDirty: changes.clearDirty,
    snapshot: document.snapshot,
    noteBookedJob: document.noteBookedJob,
    addRecentFile: recent.addRecentFile,
    clearRecentFiles: recent.clearRecentFiles,
    showTransientNotice: notices.showTransientNotice,
    reportFileError: failures.reportFileError,
  }
})
