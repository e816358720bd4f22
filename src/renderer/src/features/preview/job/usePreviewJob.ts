import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { PreviewPrintJobResult } from '@bridge/records'
import { scene } from '@/config/scene'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import type { PrintTerminalResult } from '@/core/printJobs/printStateMachine'
import type { BatchRecord } from '@/core/printLogs/batchSheet'
import { writeLog } from '@/stores/pageLog'
import { createPrintSource } from '@/stores/print/createPrintSource'
import { usePrintStore } from '@/stores/print/printStore'
import { usePrintJob } from '@/stores/print/usePrintJob'
import { useBatchSheetExport } from '@/stores/printFollowUp/useBatchSheetExport'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { errorLogDetail, unexpectedError } from '@/utils/errorMessages'
import { completedBatchOf, prepareJobReport, type SnapshotFacts } from './jobReport'

export interface ShownSnapshot extends SnapshotFacts {
  readonly templateSelection: TemplateSelection | null
}

/** Prints what the preview shows, and reports the end to the main window, which books it. */
export function usePreviewJob(shown: () => ShownSnapshot | null) {
  const print = usePrintStore()
  const settings = useSettingsStore()
  const batchSheet = useBatchSheetExport()
  const isStarting = ref(false)
  const refusal = ref<string | null>(null)
  const completedBatch = shallowRef<BatchRecord | null>(null)
  let onTerminal: ((result: PrintTerminalResult) => void) | null = null
  /** Settles when the main process has the report of the last job that started. */
  let reported = Promise.resolve()
  const job = usePrintJob({ onTerminal: (result) => onTerminal?.(result) })
  const isBusy = computed(() => isStarting.value || job.progress.value.state !== 'idle')

  // The main process asks only while it sees a job of this window under way.
  onScopeDispose(
    api.window.onCloseRequested(() => {
      job.stop()
      void reported.then(api.window.closePreview)
    }),
  )

  async function startPrint(): Promise<void> {
    if (isBusy.value) return
    isStarting.value = true
    try {
      await settings.load()
      if (settings.printers.length === 0) await settings.loadPrinters()
      refusal.value = await run()
    } catch (error) {
      refusal.value = unexpectedError
      writeLog('error', '开始打印失败', errorLogDetail(error))
    }
    if (refusal.value !== null) reported = Promise.resolve()
    isStarting.value = false
  }

  /** Answers why the job did not start; null when it has paused or ended. */
  async function run(): Promise<string | null> {
    const { label, template, issuePieceCount: issueCount } = print
    const snapshot = shown()
    if (!snapshot || !label || !template || settings.printerName === null) return unexpectedError
    const design = { template, label, selection: snapshot.templateSelection, issueCount }
    const source = createPrintSource(design, settings.printerName)
    const reportOf = prepareJobReport(source, template, snapshot)
    // Before the start: a job can end before that settles.
    reported = new Promise((resolve) => {
      onTerminal = (result) => {
        onTerminal = null
        const report = reportOf(result)
        if (report.status === 'completed') completedBatch.value = completedBatchOf(source, report)
        resolve(sendReport(report))
      }
    })
    const { started, blockingReasons } = await job.start(source)
    return started ? null : (blockingReasons[0] ?? unexpectedError)
  }

  function closePrintProgress(): void {
    if (batchSheet.busy.value || !job.close()) return
    completedBatch.value = null
    batchSheet.notice.value = null
  }

  function exportCompletedBatch(): void {
    if (completedBatch.value) void batchSheet.exportBatch(completedBatch.value)
  }

  return {
    job,
    batchSheet,
    /** From the click until the overlay is closed. */
    isBusy,
    startFeedback: computed(() => (isStarting.value ? scene.preview.startingPrint : refusal.value)),
    batchSheetAvailable: computed(() => completedBatch.value !== null),
    forgetRefusal: () => void (refusal.value = null),
    startPrint,
    closePrintProgress,
    exportCompletedBatch,
  }
}

async function sendReport(report: PreviewPrintJobResult): Promise<void> {
  try {
    await api.preview.reportJobResult(report)
  } catch (error) {
    const detail = { jobId: report.jobId, detail: errorLogDetail(error) }
    writeLog('error', scene.autoClear.logs.reportPreviewResultFailed, detail)
  }
}
