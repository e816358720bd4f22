import { ref } from 'vue'
import { shellTexts } from '@/config/shellTexts'
import { toast } from '@/controls/toasts/toasts'
import type { LabelSize } from '@/core/document/labelPresets'
import { provideCommands } from '@/stores/commands/commandStore'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { useStatusStore } from '@/stores/ui/statusStore'

/** The commands of the file menu that concern the project as a whole. */
export function useProjectCommands() {
  const project = useProjectStore()
  const activity = useActivityStore()
  const printerPolicy = usePrinterPolicyStore()
  const status = useStatusStore()
  const newProjectDialogOpen = ref(false)

  const isUnavailable = () => project.unavailable
  // Also while busy: that passes in a moment, and the save waits for it better than the user.
  const canSave = () => project.initialized && project.saveAllowed
  // What is still in an editor may be the only change.
  const hasChanges = () => project.isDirty || activity.hasOpenEdit()

  function openNewProjectDialog(): void {
    if (!project.unavailable) newProjectDialogOpen.value = true
  }

  async function createNewProject({ width, height }: LabelSize): Promise<void> {
    newProjectDialogOpen.value = false
    await project.newProject(width, height)
  }

  async function chooseProject(): Promise<void> {
    if (project.unavailable) return
    activity.finishEdit()
    const chosen = await api.file.openDialog()
    if (!chosen.ok) project.reportFileError(chosen.error.code, null)
    else if (chosen.data !== null) await project.openProject(chosen.data)
  }

  async function saveProjectNow(): Promise<void> {
    activity.saveEdit()
    if (canSave()) report(await project.save())
  }

  async function saveProjectAs(): Promise<void> {
    const refusal = printerPolicy.projectSaveAsBlockedMessage()
    if (refusal !== null) return status.showSheetNotice(refusal)
    activity.finishEdit()
    if (canSave()) report(await project.saveAs())
  }

  async function openRecent(path?: string): Promise<void> {
    if (path !== undefined) await project.openProject(path)
  }

  async function exit(): Promise<void> {
    await project.requestClose()
  }

  /** Failures of the file itself are told in the status bar. */
  function report(isSaved: boolean): void {
    if (isSaved) toast.success(shellTexts.projectSaved(project.fileName))
    else if (project.lastSaveIssue) toast.error(project.lastSaveIssue)
  }

  provideCommands({
    newProject: { run: openNewProjectDialog, isDisabled: isUnavailable },
    openProject: { run: chooseProject, isDisabled: isUnavailable },
    saveProject: { run: saveProjectNow, isDisabled: () => !canSave() || !hasChanges() },
    saveProjectAs: { run: saveProjectAs, isDisabled: () => !canSave() },
    openRecent: { run: openRecent, isDisabled: isUnavailable },
    clearRecentFiles: {
      run: project.clearRecentFiles,
      isDisabled: () => project.recentFiles.length === 0,
    },
    exit: { run: exit, isDisabled: isUnavailable },
  })

  return { newProjectDialogOpen, createNewProject }
}
