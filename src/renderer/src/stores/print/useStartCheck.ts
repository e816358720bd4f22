import { computed } from 'vue'
import { printRules } from '@/config/printRules'
import { precheck } from '@/core/printJobs/precheck'
import {
  cloudSharedTemplatePrintBlocked,
  cloudTaskPrintBlocked,
  emptySheetToPrint,
  nothingReceivedToPrint,
  printerNotSelected,
  printPrecheckMessage,
} from '@/utils/errorMessages'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useSharedPrintBlock } from '../workingCopy/useSharedPrintBlock'
import { useJobLabels } from './useJobLabels'

/** The precheck as far as it goes without looking at a row: cheap enough to follow every edit. */
export function useStartCheck() {
  const printerPolicy = usePrinterPolicyStore()
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const sharedBlock = useSharedPrintBlock()
  const jobLabels = useJobLabels()

  const input = computed(() => ({
    hasTemplate: Boolean(templates.activeTemplate),
    templateElementCount: templates.activeTemplate?.elements.length ?? 0,
    totalPieces: sheet.totalPieces * jobLabels.value.length,
    availablePrinters: settings.printerNamesForPrecheck,
    selectedPrinterName: settings.printerName,
    lostQtyColumnKey: sheet.lostQtyColumnKey,
    issueCount: 0,
    labelWidth: Math.max(...jobLabels.value.map(({ width }) => width)),
    printerMaxWidth: printRules.maxLabelWidthMm,
  }))
  const result = computed(() => precheck(input.value))

  return {
    blockingReason: computed(() => {
      if (sharedBlock.value) return cloudSharedTemplatePrintBlocked(sharedBlock.value)
      // The main process would refuse the job, and that would read as trouble with the printer.
      const { activeContent, printBlock } = printerPolicy
      if (activeContent?.kind === 'task' && printBlock) return cloudTaskPrintBlocked(printBlock)
      if (settings.printerName === null) return printerNotSelected
      if (sheet.totalRows === 0) {
        return printerPolicy.isPrinterMode ? nothingReceivedToPrint : emptySheetToPrint
      }
      return result.value.blocks.map(printPrecheckMessage)[0] ?? null
    }),
  }
}
