import { onBeforeUnmount, onMounted } from 'vue'
import { scene } from '@/config/scene'
import { isModalOpen } from '@/controls/dialogFocus'
import { fromTSV } from '@/core/sheetFiles/clipboardText'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { importFlowTexts } from './importTexts'

interface PastedTable {
  /** Another import, an edit or a dialog comes first. */
  readonly isBlocked: () => boolean
  readonly importFile: (file: File) => void
  readonly showNotice: (text: string) => void
}

/** A sheet without columns has no cell to paste into: the table comes in like a file, headers and all. */
export function usePastedTable({ isBlocked, importFile, showNotice }: PastedTable): void {
  const sheet = useSheetStore()
  const ui = useUiStore()

  function onPaste(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text/plain') ?? ''
    const isForSheet = sheet.columns.length === 0 && ui.currentMenuScope() === 'sheet'
    if (!isForSheet || text.trim() === '' || isModalOpen() || isBlocked()) return
    if (sheet.editPolicy.readOnly) return showNotice(scene.sheet.printerMode.sheetReadOnly)
    // How to begin, which whoever typed here before was told.
    showNotice('')
    importFile(new File([csvOf(text)], importFlowTexts.pastedFileName))
  }

  onMounted(() => document.addEventListener('paste', onPaste))
  onBeforeUnmount(() => document.removeEventListener('paste', onPaste))
}

const quoted = (cell: string) => `"${cell.replaceAll('"', '""')}"`

/** With all cells in quotes no comma or line break in a text can be taken for an end. */
function csvOf(text: string): string {
  const lines = fromTSV(text).map((cells) => cells.map(quoted).join('\t'))
  return `\uFEFF${lines.join('\r\n')}`
}
