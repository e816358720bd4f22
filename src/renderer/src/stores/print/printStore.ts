import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import { serialInputForConfig } from '@/core/serial/serialConfig'
import { useSheetStore } from '../sheet/sheetStore'
import { previewState } from './previewState'
import { rangeStatistics } from './rangeStatistics'
import { templateSelection } from './templateSelection'

/** What the screens around printing share. Each window has its own. */
export const usePrintStore = defineStore('print', () => {
  const sheet = useSheetStore()
  const statistics = rangeStatistics()
  const { show, ...preview } = previewState()

  function replacePreviewData(snapshot: PreviewSnapshot): void {
    sheet.setSheet(snapshot.sheet)
    sheet.setPrintConfig(snapshot.printConfig)
    show(snapshot)
    statistics.refreshStats()
  }

  return {
    printConfig: computed(() => sheet.printConfig),
    replacePreviewData,
    jobSerialInput: () => serialInputForConfig(sheet.printConfig),
    ...templateSelection(),
    ...statistics,
    ...preview,
  }
})
