import { defineStore } from 'pinia'
import { computed, onScopeDispose, ref } from 'vue'
import { appConfig } from '@/config/appConfig'

/** What any feature may have to say in the status bar. An empty text says nothing. */
export const useStatusStore = defineStore('status', () => {
  const notice = ref('')
  const importError = ref('')
  const isImportFailureOpen = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  /** One short message. A new one takes its place and the full time. */
  function showSheetNotice(text: string): void {
    clearTimeout(timer)
    notice.value = text
    timer = setTimeout(() => (notice.value = ''), appConfig.noticeDurationMs)
  }

  /** A dialog says it once, the status bar keeps it. An empty text forgets an earlier failure. */
  function showImportError(text: string): void {
    importError.value = text
    isImportFailureOpen.value = text !== ''
  }

  return {
    sheetNotice: computed(() => notice.value),
    /** The last failure of a sheet's import or of a template file. */
    importError,
    isImportFailureOpen,
    /** Why the preview window did not open. */
    windowError: ref(''),
    showSheetNotice,
    showImportError,
  }
})
