import { onScopeDispose, ref } from 'vue'

/** Whether a cell of the sheet is being edited. What is typed there belongs to the project already. */
export function useSheetEditing() {
  const isSheetEditing = ref(false)

  /** The editor writes its text into the cell when it loses the focus. */
  function finishEdit(): void {
    const { activeElement } = document
    if (isSheetEditing.value && activeElement instanceof HTMLElement) activeElement.blur()
  }

  // Before the project itself hears of them and looks whether there is anything to save.
  const stops = [
    api.window.onCloseRequested(finishEdit),
    api.window.onOpenFileRequested(finishEdit),
  ]
  onScopeDispose(() => stops.forEach((stop) => stop()))

  return { isSheetEditing, finishEdit }
}
