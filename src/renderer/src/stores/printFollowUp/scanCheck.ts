import { defineStore } from 'pinia'
import { computed, shallowReactive, shallowRef } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { now } from '@/core/identifiers'
import type { JobTemplateReport } from '@/core/printJobs/jobTemplates'
import {
  createScanSession,
  type ScanSession,
  type ScanSessionView,
} from '@/core/printLogs/scanSession'
import { buildScanCheckBatch, type ScanCheckInput } from '@/core/rendering/scanExpectations'
import type { ScanCheckOutcome } from '@/core/rendering/scanVerdict'
import type { JobSerial } from '@/core/serial/jobSerial'
import { usePrintLogStore } from '../printLog/printLogStore'
import { projectRef } from '../project/projectLife'
import { reportedScanInput } from './reportedScanInput'

const MAX_SCAN_CHECK_SESSIONS = 5

/**
 * The scan checks of the last jobs, by print log id. They belong to the page, not to the project.
 * The main window shows the dialog while `isOpen`.
 */
export const useScanCheck = defineStore('scanCheck', () => {
  const printLog = usePrintLogStore()
  /** The oldest first. */
  const sessions = shallowReactive(new Map<string, ScanSession>())
  const activeSession = shallowRef<ScanSessionView | null>(null)
  /** The last job, until its check has been closed. */
  const waitingLogId = projectRef<string | null>(null)

  /** False: none of the job's labels carries a barcode. */
  function prepare(logId: string, input: ScanCheckInput): boolean {
    const batch = buildScanCheckBatch(input)
    waitingLogId.value = batch.pieces.length > 0 ? logId : null
    if (waitingLogId.value === null) return false
    sessions.delete(logId)
    sessions.set(logId, createScanSession(logId, batch))
    dropOldSessions()
    if (activeSession.value?.logId === logId) open(logId)
    return true
  }

  function dropOldSessions(): void {
    for (const logId of sessions.keys()) {
      if (sessions.size <= MAX_SCAN_CHECK_SESSIONS) return
      if (logId !== activeSession.value?.logId) sessions.delete(logId)
    }
  }

  function preparePreviewResult(
    logId: string,
    result: PrintJobReport,
    serial: JobSerial | null,
    report: JobTemplateReport | null,
  ): boolean {
    const input = result.status === 'completed' ? reportedScanInput(result, serial, report) : null
    return input !== null && prepare(logId, input)
  }

  function open(logId: string): boolean {
    const session = sessions.get(logId)
    if (session) activeSession.value = session.sessionView()
    return session !== undefined
  }

  /** Another job may have ended meanwhile, whose labels still wait. */
  function close(): void {
    if (activeSession.value?.logId === waitingLogId.value) waitingLogId.value = null
    activeSession.value = null
  }

  /** Each scan goes into the record at once: nobody saves a scan check. */
  function scan(value: string, time = now()): ScanCheckOutcome | null {
    const session = activeSession.value && sessions.get(activeSession.value.logId)
    if (!session) return null
    const result = session.scan(value, time)
    activeSession.value = session.sessionView()
    const { logId, checkedPieces, passedPieces, failures } = activeSession.value
    printLog.updateScanCheck(logId, {
      checkedPieces,
      passedPieces,
      failures: [...failures],
      lastCheckedAt: time,
    })
    return result
  }

  return {
    isOpen: computed(() => activeSession.value !== null),
    activeSession: computed(() => activeSession.value),
    isWaiting: (logId: string | undefined) => logId !== undefined && logId === waitingLogId.value,
    canOpen: (logId: string | null) => logId !== null && sessions.has(logId),
    prepare,
    preparePreviewResult,
    open,
    close,
    scan,
  }
})
