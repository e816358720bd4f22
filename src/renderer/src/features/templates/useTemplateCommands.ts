import { provideCommands } from '@/stores/commands/commandStore'
import { projectRef } from '@/stores/project/projectLife'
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
  const templateLibraryOpen = projectRef(false)
  const templateLockOpen = projectRef(false)

  /** A library's template is checked by the user like one from a file. */
  function insertLibraryTemplate(preview: TemplateImportPreview): void {
    templateLibraryOpen.value = false
    files.templateImportPreview.value = preview
  }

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
