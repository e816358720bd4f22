import { defineStore } from 'pinia'
import { computed, toRaw } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { PrintLog } from '@/core/document/records'
import { copyScanCheck } from '@/core/printLogs/cloudRecord'
import {
  buildPrintLog,
  type PrintLogContext,
  type PrintLogOutcome,
} from '@/core/printLogs/printLog'
import { queryPrintStats, type PrintStatsQuery } from '@/core/printLogs/printStats'
import { snapshotBatchSheetRows } from '@/core/printLogs/rowSnapshots'
import { PRINT_LOG_SCAN_CHECK_KEY, type ScanCheckLogResult } from '@/core/rendering/scanCheckLog'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'
import { enqueueCloudRecord } from './cloudHandOver'
import { serialContinuation } from './serialContinuation'

/** Writes the production records of whichever project is open. */
export const usePrintLogStore = defineStore('printLog', () => {
  const project = useProjectStore()
  const sheet = useSheetStore()

  function record(context: PrintLogContext, outcome: PrintLogOutcome): PrintLog {
    const rowSnapshots = context.rowSnapshots ?? captureRowSnapshots(context)
    const log = buildPrintLog({ ...context, id: nextId(context.id), rowSnapshots }, outcome)
    append(log)
    enqueueCloudRecord(log)
    return log
  }

  function append(log: PrintLog): void {
    project.printLogs = [...project.printLogs, log].slice(-appConfig.printLogLimit)
  }

  function updateScanCheck(logId: string, result: ScanCheckLogResult): boolean {
    const index = project.printLogs.findIndex(({ id }) => id === logId)
    const log = project.printLogs[index]
    if (!log) return false
    const updated = { ...log, [PRINT_LOG_SCAN_CHECK_KEY]: copyScanCheck(result) }
    project.printLogs = project.printLogs.with(index, updated)
    enqueueCloudRecord(updated)
    return true
  }

  function captureRowSnapshots({ rowIds, barcodeColumnKey }: PrintLogContext) {
    return snapshotBatchSheetRows(sheet.columns, toRaw(sheet.rows), rowIds, barcodeColumnKey)
  }

  function nextId(wanted: string = crypto.randomUUID()): string {
    return project.printLogs.some(({ id }) => id === wanted) ? nextId() : wanted
  }

  return {
    /** Oldest first. */
    logs: computed(() => project.printLogs),
    newestFirst: computed(() =>
      project.printLogs.toSorted((a, b) => Date.parse(b.startedAt) - Date.parse(a.startedAt)),
    ),
    templateIds: computed(() => new Set(project.templates.map(({ id }) => id))),
    stats: (query: PrintStatsQuery) => queryPrintStats(project.printLogs, query),
    record,
    append,
    updateScanCheck,
    ...serialContinuation(),
  }
})
