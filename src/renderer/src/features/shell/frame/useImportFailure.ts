import { ref } from 'vue'

/** Why the last import failed: a dialog says it once, the status bar keeps it. */
export function useImportFailure() {
  const importError = ref('')
  const isFailureOpen = ref(false)

  /** An empty text forgets an earlier failure. */
  function showImportError(text: string): void {
    importError.value = text
    isFailureOpen.value = text !== ''
  }

  return { importError, isFailureOpen, showImportError }
}
