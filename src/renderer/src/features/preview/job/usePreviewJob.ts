import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { PlannedStart, PrintJobReport, ShownConcern } from '@bridge/records'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import { openingReport, type JobFacts } from '@/core/printJobs/jobReport'
import type { BatchRecord } from '@/core/printLogs/batchSheet'
import { writeLog } from '@/stores/pageLog'
import { noteUse } from '@/stores/print/bookJob'
import { createPrintSource } from '@/stores/print/createPrintSource'
import { usePrintStore } from '@/stores/print/printStore'
import { startQuestion, type Accepted } from '@/stores/print/startQuestion'
import { usePrintJob } from '@/stores/print/usePrintJob'
import { useBatchSheetExport } from '@/stores/printFollowUp/useBatchSheetExport'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { unexpectedError } from '@/utils/errorMessages'
import type { StartNews } from '../useSnapshotInbox'

/** What is kept of the snapshot on display, beside its copy in the stores. */
export interface ShownSnapshot extends Omit<JobFacts, 'printConfig'> {
  readonly templateSelection: TemplateSelection | null
}

/**
 * Prints what the preview shows, and reports the end to the main window, which books it. Nothing is
 * printed when `awaitNews`, called at the press of the button, tells of other labels.
 */
export function usePreviewJob(shown: () => ShownSnapshot | null, awaitNews: () => () => StartNews) {
  const print = usePrintStore()
  const settings = useSettingsStore()
  const batchSheet = useBatchSheetExport()
  const isStarting = ref(false)
  const refusal = ref<string | null>(null)
  const jobPrinterName = ref<string | null>(null)
  const completedBatch = shallowRef<BatchRecord | null>(null)
  const job = usePrintJob(onTerminal)
  const question = startQuestion(findConcerns)
  /** Since the start button was pressed: while he is asked, its user sees nothing new. */
  let readNews = readNothing
  let refusalEnd: ReturnType<typeof setTimeout> | undefined
  const isBusy = computed(() => isStarting.value || job.progress.value.state !== 'idle')

  // The main process asks only while it sees a job of this window under way.
  onScopeDispose(
    api.window.onCloseRequested(() => {
      job.stop()
      void job.recorded().then(api.window.closePreview)
    }),
  )

  function startPrint(): Promise<void> {
    if (!isBusy.value) readNews = awaitNews()
    return begin([])
  }

  async function begin(accepted: Accepted): Promise<void> {
    if (isBusy.value) return
    isStarting.value = true
    clearTimeout(refusalEnd)
    question.close()
    try {
      // The main window may have changed them since this one opened.
      await settings.refresh()
      const isKnown = settings.printers.some(({ name }) => name === settings.printerName)
      if (!isKnown) await settings.loadPrinters()
      refusal.value = await run(accepted)
    } catch (error) {
      const isSilent = error instanceof MainWindowSilentError
      refusal.value = isSilent ? statusMessageTexts.mainWindowSilent : unexpectedError
      writeLog('error', '开始打印失败', error)
    }
    isStarting.value = false
    // The job in its way ends without a word to this window.
    if (refusal.value === statusMessageTexts.jobOpen) {
      refusalEnd = setTimeout(() => (refusal.value = null), appConfig.noticeDurationMs)
    }
  }

  /** Answers why the job did not start; null when it has paused or ended, or the user is asked. */
  async function run(accepted: Accepted): Promise<string | null> {
    const { label, template, printConfig, issuePieceCount: issueCount } = print
    const snapshot = shown()
    if (!snapshot || !label || !template || settings.printerName === null) return unexpectedError
    const { templateSelection: selection, ...facts } = snapshot
    const design = { template, label, selection, issueCount }
    const source = createPrintSource(design, settings.printerName)
    jobPrinterName.value = source.deviceName
    const { keepPrintLogs: keepsLog } = settings
    const opening = openingReport(source, template, { ...facts, printConfig, keepsLog })
    let news = readNothing()
    const { started, isHeldBack, blockingReasons } = await job.start(source, opening, {
      isHeldBack: () => question.holdsBack(source, opening, accepted),
      isOvertaken: () => (news = readNews()) !== null,
    })
    // Another job has just used up the numbers of this one: nobody has to check the next ones.
    if (news === 'numbers') return run(accepted)
    return started || isHeldBack ? null : (blockingReasons[0] ?? unexpectedError)
  }

  function onTerminal(report: PrintJobReport): void {
    offerBatchSheet(report)
    // Here as in the project: the next start may come before that is told.
    noteUse(report, 'preview')
  }

  /** This window has no print log to take the sheet from. */
  function offerBatchSheet({ status, rows, rowSnapshots, finishedAt }: PrintJobReport): void {
    if (status !== 'completed') return
    completedBatch.value = {
      rowIds: rows.map(({ rowId }) => rowId),
      rowQuantities: rows.map(({ plannedPieces }) => plannedPieces),
      rowSnapshots,
      finishedAt,
    }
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
    /** The printer of the last job; another may have been chosen since. */
    jobPrinterName: computed(() => jobPrinterName.value),
    batchSheet,
    /** From the click until the overlay is closed. */
    isBusy,
    startFeedback: computed(() => (isStarting.value ? scene.preview.startingPrint : refusal.value)),
    batchSheetAvailable: computed(() => completedBatch.value !== null),
    /** For another job than the one that was refused or asked about. */
    forgetStart(): void {
      refusal.value = null
      question.close()
    },
    startPrint,
    concerns: question.concerns,
    closeQuestion: question.close,
    printAllTheSame: () => begin(question.close()),
    closePrintProgress,
    exportCompletedBatch,
  }
}

const readNothing = (): StartNews => null

/** No label leaves before the main window has said what there is to ask. */
async function findConcerns(start: PlannedStart): Promise<readonly ShownConcern[]> {
  const found = await api.preview.findConcerns(start)
  if (!found) throw new MainWindowSilentError()
  return found
}

class MainWindowSilentError extends Error {
  override readonly name = 'MainWindowSilentError'
}
