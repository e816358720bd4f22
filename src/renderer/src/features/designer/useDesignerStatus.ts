/*
 * Derives the designer's status bar texts from the stores and from three refs that it hands to the
 * caller. The canvas code writes the drag position, the text resizing flag and the snap hit; an
 * effect turns them, with selection, live row and settings, into one record in the UI store.
 * Disposing the scope blanks that record.
 */
import { onScopeDispose, ref, shallowRef, watchEffect } from 'vue'
import { scene } from '@/config/scene'
import type { MmPoint } from '@/core/geometry/mmRect'
import type { SnapTarget } from '@/core/geometry/snapTarget'
import { rowNumberOf } from '@/core/quantity/printRange'
import { useLiveRow } from '@/stores/print/liveRow'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useNotice } from '@/stores/ui/useNotice'
import { useUiStore } from '@/stores/ui/uiStore'

const texts = scene.designer

/** Writes the pane's three texts of the status bar, and takes them away with the pane. */
export function useDesignerStatus() {
  const store = useTemplateStore()
  const sheet = useSheetStore()
  const live = useLiveRow()
  const settings = useSettingsStore()
  const ui = useUiStore()
  const { notice, showNotice } = useNotice()
  const dragPosition = shallowRef<MmPoint | null>(null)
  const isResizingText = ref(false)
  const snapHit = ref<SnapTarget | null>(null)

  // The first that applies wins: a notice, the resize hint, the count of a multiple selection, a
  // position, nothing.
  function mainText(): string {
    if (notice.value) return notice.value
    if (isResizingText.value) return texts.resizeTextHint
    const { selectedIds, activeTemplate } = store
    // During a drag the position matters more than the count, so several selected elements still
    // show where they are.
    if (!dragPosition.value && selectedIds.length > 1)
      return texts.selectedCount(selectedIds.length)
    const place =
      dragPosition.value ?? activeTemplate?.elements.find(({ id }) => id === selectedIds[0])
    return place ? texts.position(place.x, place.y) : ''
  }

  function previewText(): string {
    if (!ui.designerRealData) return ''
    if (sheet.totalRows === 0) return texts.realData.noRows
    // A negative live row index is shown as the first row.
    return texts.realData.row(rowNumberOf(Math.max(0, live.rowIndex)))
  }

  function snapText(): string {
    if (!settings.snapEnabled) return texts.snap.off
    return snapHit.value ? texts.snap.hit(texts.snap.targets[snapHit.value]) : texts.snap.on
  }

  // Whatever the three functions read is tracked, so a new text source needs no extra watcher as
  // long as it is reactive.
  watchEffect(() => {
    ui.designerStatus = { main: mainText(), preview: previewText(), snap: snapText() }
  })
  onScopeDispose(() => (ui.designerStatus = { main: '', preview: '', snap: '' }))

  return { dragPosition, isResizingText, snapHit, showNotice }
}
