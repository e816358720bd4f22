import { scene } from '@/config/scene'
import { turnToLabel } from '@/controls/keyboard'
import { fileNameOf } from '@/core/filePath'
import { writeLog } from '@/stores/pageLog'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { projectRef } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { TemplateImportPreview, TemplateLabelChoice } from '@/stores/template/fileActions'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { fileErrorMessage, templateReadFailed, unexpectedError } from '@/utils/errorMessages'

const EXPORT_FAILED = '导出模板文件失败'
const READ_FAILED = '读取模板文件失败'

/** Writing the active template to a file of its own, and taking such a file in. */
export function useTemplateFiles() {
  const project = useProjectStore()
  const store = useTemplateStore()
  const sheet = useSheetStore()
  const status = useStatusStore()
  const policy = usePrinterPolicyStore()
  const activity = useActivityStore()
  const templateImportPreview = projectRef<TemplateImportPreview | null>(null)

  async function exportCurrentTemplate(): Promise<void> {
    if (!store.activeTemplate) return
    const blocked = policy.saveAsBlockedMessage()
    if (blocked !== null) return status.showSheetNotice(blocked)
    activity.finishEdit()
    try {
      await writeTemplateFile(store.activeTemplate.name)
    } catch (error) {
      writeLog('error', EXPORT_FAILED, error)
      status.importError = unexpectedError
    }
  }

  async function writeTemplateFile(name: string): Promise<void> {
    const { version } = await api.system.getAppVersion()
    const text = store.exportActiveTemplate(project.label, version)
    if (text === null) return
    const target = await api.file.templateSaveDialog(
      `${name}.${scene.fileTypes.template.extension}`,
    )
    if (!target.ok || target.data === null) return
    const written = await api.file.writeTemplate(target.data, text)
    // An earlier failure left standing would read like this attempt's.
    if (written.ok) return status.showImportError('')
    const { code } = written.error
    writeLog('error', EXPORT_FAILED, code)
    status.importError = fileErrorMessage(code, fileNameOf(target.data)) ?? unexpectedError
  }

  async function chooseTemplateFile(): Promise<void> {
    try {
      const chosen = await api.file.templateOpenDialog()
      if (!chosen.ok) failImport('打开模板文件选择对话框失败', chosen.error.code)
      else if (chosen.data !== null) await readTemplateFile(chosen.data)
    } catch (error) {
      failImport(READ_FAILED, error)
    }
  }

  async function readTemplateFile(path: string): Promise<void> {
    const read = await api.file.readTemplate(path)
    if (!read.ok) {
      const { code } = read.error
      return failImport(READ_FAILED, code, templateReadFailed(code, fileNameOf(path)))
    }
    templateImportPreview.value = store.inspectTemplateImport(
      read.data,
      project.label,
      sheet.columns,
    )
    status.showImportError('')
  }

  function failImport(logMessage: string, detail: unknown, advice?: string | null): void {
    writeLog('error', logMessage, detail)
    status.showImportError(advice ?? unexpectedError)
  }

  function confirmTemplateImport(choice: TemplateLabelChoice): void {
    if (templateImportPreview.value) store.importTemplate(templateImportPreview.value, choice)
    templateImportPreview.value = null
    void turnToLabel()
  }

  return { templateImportPreview, exportCurrentTemplate, chooseTemplateFile, confirmTemplateImport }
}
