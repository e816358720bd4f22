import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { ConcernChoice, PrintJobReport } from '@bridge/records'
import { appConfig } from '@/config/appConfig'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import type { CloudSource } from '@/core/document/cloudSource'
import type { Template } from '@/core/document/records'
import { checkSourceSize, type PrintSource } from '@/core/printJobs/printSource'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { printerNotSelected, unexpectedError } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useActivityStore } from '../ui/activityStore'
import { until } from '../until'
import { createPrintSource } from './createPrintSource'
import { prepareDirectJob, type DirectJob } from './directJobBooking'
import { usePrintStore } from './printStore'
import { sheetAge } from './sheetAge'
import { concernFinder } from './startConcerns'
import { startQuestion, type Accepted } from './startQuestion'
import { useUnbookedJobs } from './unbookedJobs'
import { usePrintJob } from './usePrintJob'

/** The main window's own print job. It belongs to the page: control bars come and go while it runs. */
export const useDirectPrint = defineStore('directPrint', () => {
  const project = useProjectStore()
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  const job = usePrintJob(onTerminal)
  const state = computed(() => job.progress.value.state)
  const busy = computed(() => state.value === 'printing' || state.value === 'paused')
  const feedback = ref<string | null>(null)
  const starting = ref(false)
  const held = ref(false)
  const jobPrinterName = ref<string | null>(null)
  const prepared = shallowRef<DirectJob | null>(null)
  const finder = concernFinder()
  const question = startQuestion(finder.find)

  /** A job of the preview may have used up numbers and quantities since they were taken. */
  const labelAge = () => JSON.stringify([sheetAge(), sheet.printConfig.serialContinuation])

  /** Whoever starts now means labels that are still on their way. */
  const isOrderChanging = () => project.isLeaving || useActivityStore().isImporting()

  async function start(accepted: Accepted = []): Promise<void> {
    if (starting.value || busy.value || (state.value !== 'idle' && !close())) return
    starting.value = true
    feedback.value = null
    question.close()
    try {
      feedback.value = await print(performance.now(), accepted)
    } catch (error) {
      feedback.value = unexpectedError
      writeLog('error', '直接打印启动失败', error)
    }
    if (feedback.value !== null || question.concerns.value.length > 0) {
      prepared.value = null
      jobPrinterName.value = null
    }
    starting.value = false
  }

  /** Answers why nothing was printed; null also while the user is asked. */
  async function print(clickedAt: number, accepted: Accepted): Promise<string | null> {
    if (isOrderChanging()) return statusMessageTexts.busy
    const isWhole = until(() => !sheet.historyBusy)
    await Promise.all([settings.load(), loadLabelTools(), useUnbookedJobs().booked(), isWhole])
    if (settings.printerName === null) return printerNotSelected
    if (settings.printers.length === 0) await settings.loadPrinters()
    const template = useTemplateStore().activeTemplate
    if (!template) return unexpectedError
    const source = createSource(template, settings.printerName)
    const tooManyPieces = checkSourceSize(source)
    if (tooManyPieces) return tooManyPieces.message

    // Before the start: a job reports its end before its start settles.
    prepared.value = prepareDirectJob(source, template)
    const age = labelAge()
    jobPrinterName.value = source.deviceName
    const prepareMs = Math.round(performance.now() - clickedAt)
    writeLog('info', '直接打印准备耗时', { prepareMs, rows: source.rows.length })
    const { opening } = prepared.value
    const { started, isHeldBack, blockingReasons } = await job.start(source, opening, {
      isHeldBack: () => question.holdsBack(source, opening, accepted),
      isOvertaken: () => labelAge() !== age,
    })
    return started || isHeldBack ? null : (blockingReasons[0] ?? unexpectedError)
  }

  function onTerminal(report: PrintJobReport): void {
    const book = prepared.value?.book
    prepared.value = null
    book?.(report)
  }

  // Its start settles only when the job pauses or ends.
  watch(busy, (isBusy) => isBusy && (starting.value = false), { flush: 'sync' })

  // After a power cut, the rest of a job needs the order that it prints. The first labels come first.
  watch(
    () => job.progress.value.submittedPieces > 0,
    (isOut) => isOut && void project.backUpBehind(),
  )

  /** Takes a finished job off the screen. */
  function close(): boolean {
    if (!job.close()) return false
    jobPrinterName.value = null
    useScanCheck().close()
    return true
  }

  // What the user changes may have mended it, as may the end of a job that was in its way: the next
  // start says whether it has.
  const last = useLastPrintBatch()
  const templates = useTemplateStore()
  const selection = usePrintStore()
  watch(
    () => [
      // Heard for every row, and asked of one.
      sheet.rows.some(() => true),
      sheet.columns,
      sheet.printConfig,
      templates.activeTemplate,
      selection.selectedTemplates,
      selection.multiTemplateMode,
      project.label,
      isOrderChanging(),
      settings.printerName,
      last.batch,
    ],
    () => (feedback.value = null),
  )

  // Row numbers and labels to scan are those of the project before. A later version of that knows
  // the job: what the strip says of it still holds, unless it has come with the office's changes.
  watch(
    [() => project.loadGeneration, () => revisionOf(project.cloudSource)],
    ([, revision], [, revisionBefore]) => {
      feedback.value = null
      useScanCheck().close()
      if (!last.isKnown() || revision !== revisionBefore) close()
    },
  )

  // Once it has ended, its project has it: the next save is the record.
  const isUnrecorded = computed(() => !job.isRecorded.value && (busy.value || project.isDirty))

  // A job of which there is more to say stays until the user has seen it.
  const isPlainSuccess = computed(
    () =>
      state.value === 'completed' && !isUnrecorded.value && job.progress.value.remarks.length === 0,
  )
  watch(
    () => isPlainSuccess.value && !held.value,
    (isLeaving, _, onCleanup) => {
      if (!isLeaving) return
      const timer = setTimeout(close, appConfig.noticeDurationMs)
      onCleanup(() => clearTimeout(timer))
    },
    { flush: 'sync' },
  )

  return {
    progress: job.progress,
    paperChange: job.paperChange,
    isUnrecorded,
    printerName: computed(() => jobPrinterName.value ?? settings.printerName),
    /** Why the last start did not print. */
    feedback: computed(() => feedback.value),
    starting: computed(() => starting.value),
    busy,
    /** Until the job is booked: one that was stopped may still have a batch in flight. */
    isUnderWay: computed(() => starting.value || prepared.value !== null),
    /** What the user has to read before the labels that he wants. */
    concerns: question.concerns,
    closeQuestion: question.close,
    chooseAction(choice: ConcernChoice): void {
      question.close()
      finder.choose(choice)
    },
    start,
    pause: job.pause,
    resume: job.resume,
    stop: job.stop,
    close,
    hold(holding: boolean): void {
      held.value = holding
    },
  }
})

function createSource(template: Template, printerName: string): PrintSource {
  const { selectedTemplates: templates, multiTemplateMode } = usePrintStore()
  const selection = templates.length > 1 ? { templates, multiTemplateMode } : null
  return createPrintSource({ template, label: useProjectStore().label, selection }, printerName)
}

function revisionOf(source: CloudSource | null): number | null {
  return source && 'revision' in source ? source.revision : null
}
