import { computed, ref, shallowRef } from 'vue'
import { fileNameOf } from '@/core/filePath'
import type { DiskChange } from './projectContract'

/** A save was refused because its file is another one now. The user decides in a dialog. */
export function createDiskConflict() {
  const open = shallowRef<{ path: string; kind: DiskChange } | null>(null)
  const isResolving = ref(false)
  const waiting: ((isSettled: boolean) => void)[] = []

  function showDiskConflict(path: string, kind: DiskChange): void {
    open.value = { path, kind }
  }

  /** Settled: the document and its file agree again. */
  function finishDiskConflict(isSettled: boolean): void {
    open.value = null
    for (const tell of waiting.splice(0)) tell(isSettled)
  }

  return {
    open,
    isResolving,
    kind: computed(() => open.value?.kind ?? null),
    fileName: computed(() => fileNameOf(open.value?.path ?? '')),
    showDiskConflict,
    finishDiskConflict,
    /** For a close or an opening that has to know how it ends. */
    outcome: () => new Promise<boolean>((resolve) => void waiting.push(resolve)),
  }
}
