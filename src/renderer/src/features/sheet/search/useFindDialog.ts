import { onScopeDispose, ref, type ShallowRef } from 'vue'
import { useSheetStore } from '@/stores/sheet/sheetStore'

interface FindDialog {
  focus: () => void
}

interface ClosableSearch {
  /** Answers how to stop listening. */
  onClose: (listener: () => void) => () => void
}

/** The find dialog lives as long as the search that it drives; asked for again, it takes the focus. */
export function useFindDialog(
  search: ClosableSearch,
  dialog: Readonly<ShallowRef<FindDialog | null>>,
) {
  const sheet = useSheetStore()
  const searchDialogOpen = ref(false)
  onScopeDispose(search.onClose(() => (searchDialogOpen.value = false)))

  function openSearchDialog(): void {
    if (sheet.totalRows === 0) return
    if (searchDialogOpen.value) dialog.value?.focus()
    else searchDialogOpen.value = true
  }

  return { searchDialogOpen, openSearchDialog }
}
