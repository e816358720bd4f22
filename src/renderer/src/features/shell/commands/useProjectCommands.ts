import { ref, type Ref } from 'vue'
import { shellTexts } from '@/config/shellTexts'
import { toast } from '@/controls/toasts/toasts'
import type { LabelSize } from '@/core/document/labelPresets'
import { useProjectStore } from '@/stores/project/projectStore'

interface EditedSheet {
  readonly isSheetEditing: Readonly<Ref<boolean>>
  readonly finishEdit: () => void
}

/** New, open, save and save as, for the toolbar and the keyboard alike. */
export function useProjectCommands({ isSheetEditing, finishEdit }: EditedSheet) {
  const project = useProjectStore()
  const isNewProjectOpen = ref(false)

  const isAvailable = () => project.initialized && !project.busy
  // Also while busy: that passes in a moment, and the save waits for it better than the user.
  const canSave = () => project.initialized && project.saveAllowed

  function askNewProject(): void {
    if (isAvailable()) isNewProjectOpen.value = true
  }

  async function createNewProject({ width, height }: LabelSize): Promise<void> {
    isNewProjectOpen.value = false
    await project.newProject(width, height)
  }

  async function chooseProject(): Promise<void> {
    if (!isAvailable() || isSheetEditing.value) return
    const chosen = await api.file.openDialog()
    if (!chosen.ok) project.reportFileError(chosen.error.code, null)
    else if (chosen.data !== null) await project.openProject(chosen.data)
  }

  async function save(): Promise<void> {
    finishEdit()
    if (canSave()) report(await project.save())
  }

  /** For the keyboard, where a save without changes would only be a slip. */
  async function saveChanges(): Promise<void> {
    finishEdit()
    if (project.isDirty) await save()
  }

  async function saveAs(): Promise<void> {
    finishEdit()
    if (canSave()) report(await project.saveAs())
  }

  /** Failures of the file itself are told in the status bar. */
  function report(isSaved: boolean): void {
    if (isSaved) toast.success(shellTexts.projectSaved(project.fileName))
    else if (project.lastSaveIssue) toast.error(project.lastSaveIssue)
  }

  return {
    isNewProjectOpen,
    askNewProject,
    createNewProject,
    chooseProject,
    save,
    saveChanges,
    saveAs,
  }
}
