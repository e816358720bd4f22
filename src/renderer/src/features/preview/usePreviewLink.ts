import { nextTick, onScopeDispose, ref, watch } from 'vue'
import { provideCommands } from '@/stores/commands/commandStore'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { usePrintStore } from '@/stores/print/printStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { onSheetChange } from '@/stores/sheet/sheetChanges'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { reportPrinting, useActivityStore } from '@/stores/ui/activityStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { useSharedPrintQuestion } from '@/stores/workingCopy/sharedPrintQuestion'

/** The main window's side of the preview: keeps it current and answers what it asks for. */
export function usePreviewLink(): void {
  const previewLink = usePreviewLinkStore()
  const { schedulePreviewSync, openPreview } = previewLink
  const activity = useActivityStore()
  const panes = usePaneStore()
  const print = usePrintStore()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const ui = useUiStore()

  // All of these are replaced, never changed in place.
  watch(
    [
      () => project.label,
      () => project.templates,
      () => project.activeTemplateId,
      () => print.selectedTemplateIds,
      () => print.multiTemplateMode,
    ],
    schedulePreviewSync,
  )
  onSheetChange(schedulePreviewSync)
  onScopeDispose(previewLink.cancelPreviewSync)
  onScopeDispose(api.preview.onUpdateWanted(previewLink.updatePreview))

  const previewPrinting = ref(false)
  onScopeDispose(
    api.preview.onPrintingChanged((isPrinting) => (previewPrinting.value = isPrinting)),
  )
  reportPrinting(() => previewPrinting.value)

  onScopeDispose(api.preview.onLocateRow(showRow))

  provideCommands({ printPreview: { run: requestPreview, isDisabled: () => project.unavailable } })

  /** Only a look: why nothing could be printed is for the preview window to say. */
  async function requestPreview(): Promise<void> {
    activity.finishEdit()
    if (!useSharedPrintQuestion().holdForSharedUpdate(openPreview)) await openPreview()
  }

  async function showRow(rowId: string): Promise<void> {
    const rowIndex = sheet.rows.findIndex(({ id }) => id === rowId)
    if (rowIndex < 0) return
    ui.setMode('control')
    await nextTick()
    panes.grid?.scrollToDataRow(rowIndex)
  }
}
