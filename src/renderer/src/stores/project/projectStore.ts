import { defineStore } from 'pinia'
import { computed, onScopeDispose, watch } from 'vue'
import { scene } from '@/config/scene'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { boundFileWriting } from './boundFileWriting'
import { workingCopies } from './cloud/workingCopies'
import { conflictAnswers } from './conflictAnswers'
import { diskChecks } from './diskChecks'
import { diskReading } from './diskReading'
import { leaving } from './leaving'
import { opening } from './opening'
import { printLogColumns } from './printLogColumns'
import { productLinking } from './productLinking'
import { createProjectContext } from './projectContext'
import { recovery } from './recovery'
import { reloading } from './reloading'
import { windowLife } from './windowLife'
import { saving as createSaving } from './saving'
import { showing } from './applyProject'
import { startUp } from './startUp'
import { templateOpening } from './templateOpening'

/** The open project: its document, its file and whatever opens, saves or replaces it. */
export const useProjectStore = defineStore('project', () => {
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
    /** Null for a project that was never saved. */
    filePath: computed(() => document.filePath.value),
    fileName: document.fileName,
    /** What others are to call it. */
    name: document.name,
    /** The window's title: the file's name, and whether it has unsaved changes. */
    title,
    isDirty: computed(() => changes.isDirty.value),
    /** One operation at a time opens, saves, replaces or closes the project. */
    busy: computed(() => lifecycle.busy.value),
    /** Nobody means its labels any more. */
    isLeaving: computed(() => lifecycle.isLeaving.value),
    /** The start is over: a project is open, if only an empty one. */
    initialized: computed(() => lifecycle.initialized.value),
    /** Commands that need the project wait. */
    unavailable: computed(() => lifecycle.busy.value || !lifecycle.initialized.value),
    /** Counts the projects shown. Whatever was worked out for the one before is stale. */
    loadGeneration: computed(() => document.loadGeneration.value),
    /** Random for every load: unlike the count, it also tells the loads of a page that was reloaded. */
    loadId: computed(() => document.loadId.value),
    version: computed(() => document.version.value),
    meta: computed(() => document.meta.value),
    /** That of the active template. Written, it is one undo step of the template store. */
    label: document.label,
    templates: computed(() => templates.templates),
    activeTemplateId: computed(() => templates.activeTemplateId),
    printConfig: computed(() => sheet.printConfig),
    /** Replaced as a whole. */
    printLogs: document.printLogs,
    cloudSource: document.cloudSource,
    /** Null for any other project, and until the account's list has been read. */
    sharedTemplate: computed(() => cloud.status.sharedTemplate.value),
    sharedTemplateUpdate: cloud.status.sharedTemplateUpdate,
    /** The desktop file was brought to this revision, and the user has yet to acknowledge it. */
    desktopUpdateRevision: computed(() => cloud.desktopNotice.desktopUpdateRevision.value),
    sharedLink: computed(() => document.sharedLink.value),
    /** Newest first. */
    recentFiles: computed(() => recent.recentFiles.value),
    preferenceError: computed(() => recent.preferenceError.value),
    /** What the user must know of the open project, with notices that go by themselves. */
    warnings: computed(() => notices.warnings.value),
    /** The open file was written by a newer version of the program. */
    versionTooNew: computed(() => notices.versionTooNew.value),
    errorCode: failures.errorCode,
    /** Empty without an error, like `autosaveReason` and `saveGuardMessage`. */
    errorMessage: failures.errorMessage,
    autosaveError: computed(() => autosave.autosaveError.value),
    autosaveReason: autosave.autosaveReason,
    /** The project did not load completely: saving it would destroy the rest. */
    saveBlocked: computed(() => guards.saveBlocked.value),
    saveAllowed: guards.saveAllowed,
    saveGuardMessage: guards.saveGuardMessage,
    /** Why the last save was refused; a save that failed on its file is in `errorMessage`. */
    lastSaveIssue: computed(() => saving.lastSaveIssue.value),
    /** SHA-256 of the file as it was read or written last. */
    diskBaseline: computed(() => disk.baseline.value),
    /** Another program has changed the file, and a banner says so. */
    diskChanged: computed(() => disk.changed.value),
    /** A check had to be put off: ask for it again soon. */
    diskCheckPending: computed(() => disk.isCheckPending.value),
    /** A save was refused and the user has to decide. */
    diskConflict: conflict.kind,
    diskConflictFileName: conflict.fileName,
    resolvingDiskConflict: computed(() => conflict.isResolving.value),

    // Unless said otherwise, false means that nothing was done: refused, cancelled or failed.
    initialize: run.initialize,
    dispose: run.dispose,
    /** True: the window closes. */
    requestClose: run.requestClose,
    newProject: openings.newProject,
    /** A template file goes into the last opened project. */
    openProject: openings.openProject,
    ...cloudActions,
    save: saving.save,
    saveAs: saving.saveAs,
    autosaveNow: autosave.autosaveNow,
    /** Called when the user turns to another window, and once the first labels of a job are out. */
    backUpBehind: autosave.backUpBehind,
    startAutosave: autosave.startAutosave,
    ...diskChecks(context, { ...reading, reloadFromDisk }),
    ...conflictAnswers(context, { ...reading, reloadFromDisk, saving }),
    ...linking,
    ...boundFileWriting(context, linking),
    ignoreDiskChange: disk.ignore,
    markDirty: changes.markDirty,
    clearDirty: changes.clearDirty,
    /** The whole document, sharing nothing with the stores. */
    snapshot: document.snapshot,
    /** False: the project holds this print job already. */
    noteBookedJob: document.noteBookedJob,
    addRecentFile: recent.addRecentFile,
    clearRecentFiles: recent.clearRecentFiles,
    showTransientNotice: notices.showTransientNotice,
    reportFileError: failures.reportFileError,
  }
})
