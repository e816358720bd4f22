import { computed, ref, shallowRef } from 'vue'
import { scene } from '@/config/scene'
import { fileNameOf } from '@/core/filePath'
import { buildBatchSheetWorkbookBase64, type BatchRecord } from '@/core/printLogs/batchSheet'
import { batchStamp } from '@/core/printLogs/recordTimes'
import { fileErrorMessage, spreadsheetExportFailed, unexpectedError } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useProjectStore } from '../project/projectStore'

export interface BatchSheetNotice {
  readonly kind: 'ok' | 'failed'
  readonly text: string
}

const texts = scene.export.batchSheet

/** Saves a finished job's batch print sheet. Each user has its own state and may clear the notice. */
export function useBatchSheetExport() {
  const printerPolicy = usePrinterPolicyStore()
  const project = useProjectStore()
  const busy = ref(false)
  const notice = shallowRef<BatchSheetNotice | null>(null)

  async function exportLog(logId: string): Promise<void> {
    const log = project.printLogs.find(({ id }) => id === logId)
    if (log) await exportBatch(log)
    else notice.value = { kind: 'failed', text: texts.missing }
  }

  async function exportBatch(record: BatchRecord): Promise<void> {
    if (busy.value) return
    busy.value = true
    notice.value = null
    try {
      const refusal = printerPolicy.exportBlockedMessage()
      notice.value = refusal === null ? await askAndSave(record) : { kind: 'failed', text: refusal }
    } catch (error) {
      notice.value = failure('导出本批次打印单失败', error, unexpectedError)
    }
    busy.value = false
  }

  return { busy: computed(() => busy.value), notice, exportLog, exportBatch }
}

/** Null: the user cancelled. */
async function askAndSave(record: BatchRecord): Promise<BatchSheetNotice | null> {
  const defaultName = texts.fileName(texts.sheetName, batchStamp(record.finishedAt))
  const target = await api.file.exportSheetDialog(defaultName)
  // The preview's page does not know who is signed in: there the refusal comes from the main process.
  if (!target.ok && target.error.code === 'NO_PERMISSION') {
    return { kind: 'failed', text: scene.sheet.printerMode.exportBlocked }
  }
  if (!target.ok) return failure('打开打印单导出对话框失败', target.error.code, unexpectedError)
  return target.data === null ? null : save(record, target.data)
}

async function save(record: BatchRecord, path: string): Promise<BatchSheetNotice> {
  const fileName = fileNameOf(path)
  let workbook: string
  try {
    workbook = await buildBatchSheetWorkbookBase64({ log: record })
  } catch (error) {
    return failure('生成本批次打印单失败', error, spreadsheetExportFailed(fileName))
  }
  const written = await api.file.writeSpreadsheet(path, workbook)
  if (written.ok) return { kind: 'ok', text: texts.saved(fileName, record.rowIds.length) }
  const { code } = written.error
  return failure('写入本批次打印单失败', code, fileErrorMessage(code, fileName) ?? unexpectedError)
}

function failure(logMessage: string, detail: unknown, text: string): BatchSheetNotice {
  writeLog('error', logMessage, detail)
  return { kind: 'failed', text }
}
