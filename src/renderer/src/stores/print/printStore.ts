import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import { useSheetStore } from '../sheet/sheetStore'
import { previewState } from './previewState'
import { templateSelection } from './templateSelection'

/** What the screens around printing share. Each window has its own. */
export const usePrintStore = defineStore('print', () => {
  const sheet = useSheetStore()
  const { show, ...preview } = previewState()

  function replacePreviewData(snapshot: PreviewSnapshot): void {
    sheet.setSheet(snapshot.sheet)
    sheet.setPrintConfig(snapshot.printConfig)
    show(snapshot)
  }

  return {
    printConfig: computed(() => sheet.printConfig),
    replacePreviewData,
    ...templateSelection(),
    ...preview,
  }
})
