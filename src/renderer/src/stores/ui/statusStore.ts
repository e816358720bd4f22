import { defineStore } from 'pinia'
import { ref } from 'vue'
import { projectRef } from '../project/projectLife'
import { useNotice } from './useNotice'

/** What any feature may have to say in the status bar. An empty text says nothing. */
export const useStatusStore = defineStore('status', () => {
  const { notice, showNotice } = useNotice()
  const importError = projectRef('')
  const importFailureDialog = projectRef(false)

  /** A dialog says it once, the status bar keeps it. An empty text forgets an earlier failure. */
  function showImportError(text: string): void {
    importError.value = text
    importFailureDialog.value = text !== ''
  }

  return {
    sheetNotice: notice,
    /** The last failure of a sheet's import or of a template file. */
    importError,
    importFailureDialog,
    /** Why the preview window did not open. */
    windowError: ref(''),
    showSheetNotice: showNotice,
    showImportError,
  }
})
