import type { PrintRecordInput } from '@contract/index'
import type { PrintLog } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import { buildPrintRecord, type CloudPrintContext } from '@/core/printLogs/cloudRecord'
import { writeLog } from '../pageLog'

const ENQUEUE_FAILED = '云端打印记录入队失败，将保留本地日志'

let provider: (() => CloudPrintContext | null) | null = null

/** The provider is asked for every record, and answers null while a local project is open. */
export function setCloudPrintContextProvider(next: typeof provider): void {
  provider = next
}

/** Null for a local project. */
export function openCloudContent(): CloudPrintContext | null {
  return provider?.() ?? null
}

/** Nothing of this reaches the user: the local record stays, and the queue does the retrying. */
export function enqueueCloudRecord(log: PrintLog): void {
  const context = contextFor(log)
  if (!context) return
  if (log.rowQuantities?.length === log.rowIds.length) {
    void send(buildPrintRecord(log, context))
  } else reportQueueProblem('云端打印记录缺少逐行张数，记录暂未入队', log.id)
}

function contextFor(log: PrintLog): CloudPrintContext | null {
  try {
    return openCloudContent()
  } catch {
    reportQueueProblem('读取云端打印上下文失败，记录暂未入队', log.id)
    return null
  }
}

async function send(record: PrintRecordInput): Promise<void> {
  try {
    const result = await api.cloud.enqueuePrintRecord(clone(record))
    if (!result.ok) reportQueueProblem(ENQUEUE_FAILED, record.id, { code: result.code })
  } catch {
    reportQueueProblem(ENQUEUE_FAILED, record.id)
  }
}

function reportQueueProblem(message: string, printLogId: string, detail: object = {}): void {
  writeLog('warn', message, { printLogId, ...detail })
}
