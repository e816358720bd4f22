import { ref, watch } from 'vue'
import { provideCommands } from '@/stores/commands/commandStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import type { TemplateImportPreview } from '@/stores/template/fileActions'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useTemplateFiles } from './files/useTemplateFiles'
import { useTemplateDialog } from './manage/useTemplateDialog'

/** The commands that concern a template as a whole, and which of their dialogs is open. */
export function useTemplateCommands() {
  const project = useProjectStore()
  const store = useTemplateStore()
  const settings = useSettingsStore()
  const manage = useTemplateDialog()
  const files = useTemplateFiles()
  const templateLibraryOpen = ref(false)
  const templateLockOpen = ref(false)

  /** A library's template is checked by the user like one from a file. */
  function insertLibraryTemplate(preview: TemplateImportPreview): void {
    templateLibraryOpen.value = false
    files.templateImportPreview.value = preview
  }

  // A file that the system hands over replaces the project under an open dialog, whose answer
  // would be written into the new one.
  watch(
    () => project.loadGeneration,
    () => {
      settings.closePaperDialog()
      manage.templateDialog.value = null
      files.templateImportPreview.value = null
      templateLibraryOpen.value = false
      templateLockOpen.value = false
    },
    { flush: 'sync' },
  )

  const isUnavailable = () => project.unavailable
  provideCommands({
    newTemplate: { run: manage.openCreateTemplateDialog },
    renameTemplate: { run: () => manage.openTemplateDialog('rename') },
    resizeTemplate: { run: () => manage.openTemplateDialog('resize'), isDisabled: isUnavailable },
    deleteTemplate: {
      run: () => manage.openTemplateDialog('delete'),
      isDisabled: () => store.templates.length <= 1,
    },
    exportTemplate: { run: files.exportCurrentTemplate, isDisabled: () => !store.activeTemplate },
    importTemplate: { run: files.chooseTemplateFile },
    templateLibrary: { run: () => (templateLibraryOpen.value = true), isDisabled: isUnavailable },
    templateLock: {
      run: () => (templateLockOpen.value = true),
      isDisabled: () => isUnavailable() || !store.activeTemplate,
    },
    paperSettings: { run: () => settings.openPaperDialog(), isDisabled: isUnavailable },
  })

  return { ...manage, ...files, templateLibraryOpen, insertLibraryTemplate, templateLockOpen }
}
