import { watch } from 'vue'
import { scene } from '@/config/scene'
import { fileNameOf, fileTitleOf } from '@/core/filePath'
import { startSheetFileTask } from '@/core/sheetFiles/worker/startSheetFileTask'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { writeLog } from '@/stores/pageLog'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { fileErrorMessage, spreadsheetExportFailed, unexpectedError } from '@/utils/errorMessages'

interface ExportHost {
  readonly showNotice: (text: string) => void
  /** Whether the grid has any: the export takes all rows all the same. */
  readonly hasFilters: () => boolean
}

/** Saves the whole sheet as a workbook. */
export function useSheetExport({ showNotice, hasFilters }: ExportHost) {
  const printerPolicy = usePrinterPolicyStore()
  const project = useProjectStore()
  const sheet = useSheetStore()

  function fail(logMessage: string, detail: unknown, text: string): void {
    writeLog('error', logMessage, detail)
    showNotice(text)
  }

  async function exportSheetToExcel(): Promise<void> {
    const refusal = printerPolicy.exportBlockedMessage()
    if (refusal !== null) return showNotice(refusal)
    try {
      const name = project.filePath === null ? fileTitleOf(project.fileName) : project.name
      const defaultName = scene.exportSheet.defaultFileName(name)
      const isSameProject = sameProject()
      const target = await api.file.exportSheetDialog(defaultName)
      if (!target.ok) fail('打开表格导出对话框失败', target.error.code, unexpectedError)
      else if (target.data === null) return
      else if (isSameProject()) await useActivityStore().arrivalOf(exportTo(target.data))
      else showNotice(scene.exportSheet.projectReplaced)
    } catch (error) {
      fail('导出表格失败', error, unexpectedError)
    }
  }

  async function exportTo(path: string): Promise<void> {
    const fileName = fileNameOf(path)
    // A large undo restores the cells in batches. Nothing may be awaited between this and the copy.
    while (sheet.historyBusy) await historyChange()
    const rowCount = sheet.totalRows
    const workbook = await buildWorkbook(fileName)
    if (workbook === null) return
    const written = await api.file.writeSpreadsheet(path, workbook)
    if (!written.ok) {
      const { code } = written.error
      return fail('写入导出表格失败', code, fileErrorMessage(code, fileName) ?? unexpectedError)
    }
    const { savedNotice, savedWithFilterNotice } = scene.exportSheet
    showNotice((hasFilters() ? savedWithFilterNotice : savedNotice)(fileName, rowCount))
  }

  function historyChange(): Promise<unknown> {
    return new Promise((resolve) => {
      watch(() => sheet.historyBusy, resolve, { once: true, flush: 'sync' })
    })
  }

  async function buildWorkbook(fileName: string): Promise<string | null> {
    // The worker takes plain records only.
    const columns = sheet.columns.map(({ name, width }) => ({ name, width }))
    const rows = sheet.rows.map(({ cells }) => ({ cells }))
    try {
      return await startSheetFileTask('write', { sheetName: sheet.name, columns, rows }).promise
    } catch (error) {
      fail('生成导出表格失败', error, spreadsheetExportFailed(fileName))
      return null
    }
  }

  return { exportSheetToExcel }
}
