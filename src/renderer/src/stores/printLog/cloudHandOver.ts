import type { PrintLog } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import {
  buildPrintRecord,
  type CloudPrintContext,
  type PrintRecordInput,
} from '@/core/printLogs/cloudRecord'
import { writeLog } from '../pageLog'

export interface CloudPrintProvider {
  /** Asked for every record; null while a local project is open. */
  readContext(): CloudPrintContext | null
  enqueuePrintRecord(record: PrintRecordInput): Promise<{ ok: true } | { ok: false; code: string }>
}

const ENQUEUE_FAILED = '云端打印记录入队失败，将保留本地日志'

let provider: CloudPrintProvider | null = null

export function setCloudPrintContextProvider(next: CloudPrintProvider | null): void {
  provider = next
}

/** Nothing of this reaches the user: the local record stays, and the queue does the retrying. */
export function enqueueCloudRecord(log: PrintLog): void {
  const context = provider && contextFor(log, provider)
  if (!provider || !context) return
  if (log.rowQuantities?.length === log.rowIds.length) {
    void send(buildPrintRecord(log, context), provider)
  } else {
    reportQueueProblem('云端打印记录缺少逐行张数，记录暂未入队', log.id)
  }
}

function contextFor(log: PrintLog, cloud: CloudPrintProvider): CloudPrintContext | null {
  try {
    return cloud.readContext()
  } catch {
    reportQueueProblem('读取云端打印上下文失败，记录暂未入队', log.id)
    return null
  }
}

async function send(record: PrintRecordInput, cloud: CloudPrintProvider): Promise<void> {
  try {
    const result = await cloud.enqueuePrintRecord(clone(record))
    if (!result.ok) reportQueueProblem(ENQUEUE_FAILED, record.id, { code: result.code })
  } catch {
    reportQueueProblem(ENQUEUE_FAILED, record.id)
  }
}

function reportQueueProblem(message: string, printLogId: string, detail: object = {}): void {
  writeLog('warn', message, { printLogId, ...detail })
}
