import { shallowRef, watch } from 'vue'
import { scene } from '@/config/scene'
import type { BarcodeFormat } from '@/core/document/records'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { writeLabel } from '../writeLabel'

/** What the user confirmed. Sizes in millimetres. */
export type TemplateDialogAnswer =
  | { mode: 'create'; name: string; width: number; height: number; barcodeFormat: BarcodeFormat }
  | { mode: 'rename'; name: string }
  | { mode: 'resize'; width: number; height: number }
  | { mode: 'delete' }

export type TemplateDialogMode = TemplateDialogAnswer['mode']

interface TemplateDialog {
  readonly mode: TemplateDialogMode
  /** None for a template that is yet to be created. */
  readonly templateId: string | null
  readonly templateName: string
}

/** Opens the dialog that creates, renames, resizes or deletes a template, and does what it says. */
export function useTemplateDialog() {
  const project = useProjectStore()
  const store = useTemplateStore()
  const settings = useSettingsStore()
  const status = useStatusStore()
  const ui = useUiStore()
  const templateDialog = shallowRef<TemplateDialog | null>(null)

  function openCreateTemplateDialog(): void {
    templateDialog.value = { mode: 'create', templateId: null, templateName: '' }
  }

  function openTemplateDialog(mode: Exclude<TemplateDialogMode, 'create'>): void {
    const template = store.activeTemplate
    if (!template) return
    templateDialog.value = { mode, templateId: template.id, templateName: template.name }
  }

  function confirmTemplateDialog(answer: TemplateDialogAnswer): void {
    if (!templateDialog.value) return
    const { templateId } = templateDialog.value
    templateDialog.value = null
    if (answer.mode === 'create') {
      const { name, width, height, barcodeFormat } = answer
      store.createTemplate(name, { ...project.label, width, height }, barcodeFormat)
    }
    if (templateId === null) return
    if (answer.mode === 'rename') store.renameTemplate(templateId, answer.name)
    if (answer.mode === 'delete') store.deleteTemplate(templateId)
    if (answer.mode === 'resize' && templateId === store.activeTemplateId) {
      resize(answer.width, answer.height)
    }
  }

  function resize(width: number, height: number): void {
    const isWritten = writeLabel({ ...project.label, width, height })
    status.showSheetNotice(
      isWritten ? scene.templateDialog.resizedNotice(width, height) : scene.templateLock.locked,
    )
  }

  function openPaperFromTemplateDialog(): void {
    templateDialog.value = null
    settings.openPaperDialog()
  }

  watch(
    () => ui.templateResizeRequest,
    () => {
      if (project.initialized) openTemplateDialog('resize')
    },
  )

  return {
    templateDialog,
    openCreateTemplateDialog,
    openTemplateDialog,
    confirmTemplateDialog,
    openPaperFromTemplateDialog,
  }
}
