/*
 * Adds print records to the open project and offers them sorted, counted and as template ids. The
 * project store owns the list: nothing is copied here, and both writers assign a new array instead
 * of changing the old one. The functions for continuing serial numbers are merged into the same
 * store.
 */
import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { PrintLog } from '@/core/document/records'
import { copyScanCheck } from '@/core/printLogs/cloudRecord'
import { keptPrintLogs } from '@/core/printLogs/keptPrintLogs'
import { startTimeOf } from '@/core/printLogs/recordTimes'
import { queryPrintStats, type PrintStatsQuery } from '@/core/printLogs/printStats'
import { PRINT_LOG_SCAN_CHECK_KEY, type ScanCheckLogResult } from '@/core/rendering/scanCheckLog'
import { useProjectStore } from '../project/projectStore'
import { enqueueCloudRecord } from './cloudHandOver'
import { serialContinuation } from './serialContinuation'

/** Writes the production records of whichever project is open. */
export const usePrintLogStore = defineStore('printLog', () => {
  const project = useProjectStore()

  function append(log: PrintLog): void {
    const qtyColumnKey = loggedQtyColumnKey(log)
    // The new record goes last, which keeps the list oldest first. It is a copy, so the caller's
    // log keeps its own column key.
    project.printLogs = keptPrintLogs([...project.printLogs, { ...log, qtyColumnKey }])
  }

  /** A reprint counts by a column that exists only in the preview window. */
  function loggedQtyColumnKey({ reprintOf, qtyColumnKey }: PrintLog): string {
    if (reprintOf === null) return qtyColumnKey
    // The record found was itself stored with a resolved key, so one lookup is enough. If it is
    // gone, the key is empty.
    return project.printLogs.find(({ id }) => id === reprintOf)?.qtyColumnKey ?? ''
  }

  function updateScanCheck(logId: string, result: ScanCheckLogResult): boolean {
    const index = project.printLogs.findIndex(({ id }) => id === logId)
    const log = project.printLogs[index]
    // An unknown id gives index -1 and thus no record. The caller learns from false that nothing
    // was stored or queued.
    if (!log) return false
    const updated = { ...log, [PRINT_LOG_SCAN_CHECK_KEY]: copyScanCheck(result) }
    project.printLogs = project.printLogs.with(index, updated)
    enqueueCloudRecord(updated)
    return true
  }

  return {
    /** Oldest first. */
    logs: computed(() => project.printLogs),
    newestFirst: computed(() =>
      project.printLogs.toSorted((a, b) => startTimeOf(b) - startTimeOf(a)),
    ),
    templateIds: computed(() => new Set(project.templates.map(({ id }) => id))),
    // A plain function, so the statistics are computed anew at each call.
    stats: (query: PrintStatsQuery) => queryPrintStats(project.printLogs, query),
    append,
    updateScanCheck,
    ...serialContinuation(),
  }
})
