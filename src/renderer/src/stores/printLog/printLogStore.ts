import { defineStore } from 'pinia'
import { computed } from 'vue'
import { withSheetAsOrder } from '@/core/autoClear/sheetRest'
import type { PrintLog } from '@/core/document/records'
import { copyScanCheck } from '@/core/printLogs/cloudRecord'
import { keptPrintLogs } from '@/core/printLogs/keptPrintLogs'
import { labelBalance } from '@/core/printLogs/labelBalance'
import type { OlderLabels } from '@/core/printLogs/olderLabels'
import { startTimeOf } from '@/core/printLogs/recordTimes'
import { recordToRepeat } from '@/core/printLogs/recordToRepeat'
import { queryPrintStats, type PrintStatsQuery } from '@/core/printLogs/printStats'
import { PRINT_LOG_SCAN_CHECK_KEY, type ScanCheckLogResult } from '@/core/rendering/scanCheckLog'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { enqueueCloudRecord } from './cloudHandOver'
import { serialContinuation } from './serialContinuation'

/** Writes the production records of whichever project is open. */
export const usePrintLogStore = defineStore('printLog', () => {
  const project = useProjectStore()
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  // As a text it stays the same while a template is drawn.
  const presentIds = computed(() => project.templates.map(({ id }) => id).join('\0'))
  const recorded = computed(() => labelBalance(project.printLogs, presentIds.value.split('\0')))
  const balance = computed(() =>
    settings.autoClearQtyAfterPrint
      ? withSheetAsOrder(recorded.value, sheet, sheet.printConfig)
      : recorded.value,
  )

  function append(log: PrintLog): void {
    const qtyColumnKey = loggedQtyColumnKey(log)
    project.printLogs = keptPrintLogs([...project.printLogs, { ...log, qtyColumnKey }])
  }

  /** A reprint counts by a column that exists only in the preview window. */
  function loggedQtyColumnKey({ reprintOf, qtyColumnKey }: PrintLog): string {
    if (reprintOf === null) return qtyColumnKey
    return project.printLogs.find(({ id }) => id === reprintOf)?.qtyColumnKey ?? ''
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

  return {
    /** Oldest first. */
    logs: computed(() => project.printLogs),
    /** What is on garments: it stays the same until something is printed. */
    recorded,
    /** The same, with what is missing by the quantities that the user has typed since. */
    balance,
    newestFirst: computed(() =>
      project.printLogs.toSorted((a, b) => startTimeOf(b) - startTimeOf(a)),
    ),
    templateIds: computed(() => new Set(project.templates.map(({ id }) => id))),
    stats: (query: PrintStatsQuery) => queryPrintStats(project.printLogs, query),
    /** The record of which a reprint replaces these. */
    recordToRepeat: (labels: readonly OlderLabels[]) =>
      recordToRepeat(project.printLogs, labels, recorded.value),
    append,
    updateScanCheck,
    ...serialContinuation(),
  }
})
