import { onScopeDispose } from 'vue'
import { provideCommands, useCommandStore } from '@/stores/commands/commandStore'
import { writeLog } from '@/stores/pageLog'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useJournalBooking } from '@/stores/print/journalBooking'
import { concernFinder } from '@/stores/print/startConcerns'
import type { Accepted } from '@/stores/print/startQuestion'
import { useUnbookedJobs } from '@/stores/print/unbookedJobs'
import { useStartCheck } from '@/stores/print/useStartCheck'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { reportPrinting, useActivityStore } from '@/stores/ui/activityStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { until } from '@/stores/until'
import { useSharedPrintQuestion } from '@/stores/workingCopy/sharedPrintQuestion'
import { followPrinters } from './followPrinters'

/** The main window's part in printing: it starts its own jobs and books the preview window's. */
export function usePrinting() {
  const directPrint = useDirectPrint()
  const settings = useSettingsStore()
  const { blockingReason } = useStartCheck()

  async function startPrint(accepted?: Accepted): Promise<void> {
    useActivityStore().finishEdit()
    if (useSharedPrintQuestion().holdForSharedUpdate(() => startPrint(accepted))) return
    if (settings.requirePreview) return useCommandStore().run('printPreview')
    useUiStore().setMode('control')
    await directPrint.start(accepted)
  }

  provideCommands({
    startPrint: {
      run: () => startPrint(),
      isDisabled: () => blockingReason.value !== null || directPrint.busy,
    },
  })
  reportPrinting(() => directPrint.isUnderWay, stopDirectPrint)
  useJournalBooking()
  followPrinters()
  answerPreview()
  return { startPrint }
}

/** What is asked there before a job, and done here instead of it. */
function answerPreview(): void {
  const { find, choose } = concernFinder()
  onScopeDispose(
    api.preview.onConcernsWanted(async (start) => {
      await useUnbookedJobs().booked()
      return find(start).catch((error: unknown) => {
        writeLog('error', '打印前的检查失败', error)
        throw error
      })
    }),
  )
  onScopeDispose(api.preview.onActionChosen(choose))
}

/** A job that is only about to begin cannot be stopped yet. */
async function stopDirectPrint(): Promise<void> {
  const directPrint = useDirectPrint()
  await until(() => !directPrint.starting)
  directPrint.stop()
}
