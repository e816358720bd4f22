import { computed, nextTick, watch } from 'vue'
import { scene } from '@/config/scene'
import { turnToLabel } from '@/controls/keyboard'
import type { BarcodeFormat } from '@/core/document/records'
import { usePrintStore } from '@/stores/print/printStore'
import { projectRef } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { templateUndoHint } from '@/stores/template/templateUndoHint'
import { useStatusStore } from '@/stores/ui/statusStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { newTemplateLayout } from '../newTemplateLayout'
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
  const print = usePrintStore()
  const project = useProjectStore()
  const store = useTemplateStore()
  const settings = useSettingsStore()
  const status = useStatusStore()
  const ui = useUiStore()
  const templateDialog = projectRef<TemplateDialog | null>(null)

  const deleteHint = computed(() => {
    const texts = scene.templateDialog
    if (!store.keepsHistory) return texts.deleteIsFinal
    return ui.mode === 'design' ? texts.deleteHint : texts.deleteHintOutsideDesigner
  })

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
      const { name, barcodeFormat } = answer
      store.createTemplate(name, newTemplateLayout(project.label, answer), barcodeFormat)
      void turnToLabel()
    }
    if (templateId === null) return
    if (answer.mode === 'rename') store.renameTemplate(templateId, answer.name)
    // Those that were chosen to print with it still do.
    if (answer.mode === 'delete') store.deleteTemplate(templateId, print.selectedTemplateIds)
    if (answer.mode === 'resize' && templateId === store.activeTemplateId) {
      void resize(answer.width, answer.height)
    }
  }

  async function resize(width: number, height: number): Promise<void> {
    if (!writeLabel({ ...project.label, width, height })) {
      return status.showSheetNotice(scene.templateLock.locked)
    }
    // The keys belong to where the focus returns when the dialog has gone.
    await nextTick()
    status.showSheetNotice(scene.templateDialog.resizedNotice(width, height, templateUndoHint()))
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
    deleteHint,
    openCreateTemplateDialog,
    openTemplateDialog,
    confirmTemplateDialog,
    openPaperFromTemplateDialog,
  }
}
