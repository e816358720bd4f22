import { onScopeDispose, ref } from 'vue'
import { shellTexts } from '@/config/shellTexts'
import { toast } from '@/controls/toasts/toasts'
import type { LabelSize } from '@/core/document/labelPresets'
import { provideCommands } from '@/stores/commands/commandStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useActivityStore } from '@/stores/ui/activityStore'

/** The commands of the file menu that concern the project as a whole. */
export function useProjectCommands() {
  const project = useProjectStore()
  const activity = useActivityStore()
  const newProjectDialogOpen = ref(false)

  const isUnavailable = () => project.unavailable
  // Also while busy: that passes in a moment, and the save waits for it better than the user.
  const canSave = () => project.initialized && project.saveAllowed

  // Before the project itself hears of them and looks whether there is anything to save.
  onScopeDispose(api.window.onCloseRequested(activity.finishEdit))
  onScopeDispose(api.window.onOpenFileRequested(activity.finishEdit))

  function openNewProjectDialog(): void {
    if (!project.unavailable) newProjectDialogOpen.value = true
  }

  async function createNewProject({ width, height }: LabelSize): Promise<void> {
    newProjectDialogOpen.value = false
    await project.newProject(width, height)
  }

  async function chooseProject(): Promise<void> {
    if (project.unavailable || activity.sheetEditing) return
    const chosen = await api.file.openDialog()
    if (!chosen.ok) project.reportFileError(chosen.error.code, null)
    else if (chosen.data !== null) await project.openProject(chosen.data)
  }

  async function saveProjectNow(): Promise<void> {
    activity.finishEdit()
    if (canSave()) report(await project.save())
  }

  async function saveProjectAs(): Promise<void> {
    activity.finishEdit()
    if (canSave()) report(await project.saveAs())
  }

  /** Failures of the file itself are told in the status bar. */
  function report(isSaved: boolean): void {
    if (isSaved) toast.success(shellTexts.projectSaved(project.fileName))
    else if (project.lastSaveIssue) toast.error(project.lastSaveIssue)
  }

  provideCommands({
    newProject: { run: openNewProjectDialog, isDisabled: isUnavailable },
    openProject: { run: chooseProject, isDisabled: isUnavailable },
    saveProject: { run: saveProjectNow, isDisabled: () => !canSave() || !project.isDirty },
    saveProjectAs: { run: saveProjectAs, isDisabled: () => !canSave() },
  })

  return { newProjectDialogOpen, createNewProject }
}
