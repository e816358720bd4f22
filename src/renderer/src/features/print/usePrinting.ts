import { provideCommands, useCommandStore } from '@/stores/commands/commandStore'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useJournalBooking } from '@/stores/print/journalBooking'
import { useStartCheck } from '@/stores/print/useStartCheck'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { reportPrinting, useActivityStore } from '@/stores/ui/activityStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { until } from '@/stores/until'
import { useSharedPrintQuestion } from '@/stores/workingCopy/sharedPrintQuestion'
import { followPrinters } from './followPrinters'

/** The main window's part in printing: it starts its own jobs and books the preview window's. */
export function usePrinting(): void {
  const directPrint = useDirectPrint()
  const settings = useSettingsStore()
  const { blockingReason } = useStartCheck()

  async function handleStartPrint(): Promise<void> {
    useActivityStore().finishEdit()
    if (useSharedPrintQuestion().holdForSharedUpdate(handleStartPrint)) return
    if (settings.requirePreview) return useCommandStore().run('printPreview')
    useUiStore().setMode('control')
    await directPrint.start()
  }

  provideCommands({
    startPrint: {
      run: handleStartPrint,
      isDisabled: () => blockingReason.value !== null || directPrint.busy,
    },
  })
  reportPrinting(() => directPrint.isUnderWay, stopDirectPrint)
  useJournalBooking()
  followPrinters()
}

/** A job that is only about to begin cannot be stopped yet. */
async function stopDirectPrint(): Promise<void> {
  const directPrint = useDirectPrint()
  await until(() => !directPrint.starting)
  directPrint.stop()
}
