import { computed, ref } from 'vue'
import { fileNameOf } from '@/core/filePath'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { fileErrorMessage } from '@/utils/errorMessages'
import type { FileErrorCode } from '@/core/fileErrorCode'
import type { ProjectDocument } from './projectDocument'

export interface FileFailure {
  readonly code: FileErrorCode
  /** Null: it concerns the open project. */
  readonly path: string | null
  /** Where more is known than the code says. */
  readonly message?: string
}

/** The last file that could not be opened, saved or read again. */
export function createFileFailures({
  filePath,
  fileName,
}: Pick<ProjectDocument, 'filePath' | 'fileName'>) {
  const failure = ref<FileFailure | null>(null)

  const errorMessage = computed(() => {
    if (!failure.value) return ''
    const { code, path, message } = failure.value
    if (message !== undefined) return message
    const isOpen = path === null || path === filePath.value
    const name = isOpen ? fileName.value : fileNameOf(path)
    const canSaveAs = usePrinterPolicyStore().projectSaveAsBlockedMessage() === null
    return fileErrorMessage(code, name, canSaveAs) ?? ''
  })

  return {
    errorCode: computed(() => failure.value?.code ?? null),
    errorMessage,
    latest: () => failure.value,
    /** For one that no longer holds; a later one stays. */
    withdraw(past: FileFailure | null): void {
      if (failure.value === past) failure.value = null
    },
    reportFileError(code: FileErrorCode, path: string | null, message?: string): void {
      failure.value = { code, path, message }
    },
    clear(): void {
      failure.value = null
    },
  }
}
