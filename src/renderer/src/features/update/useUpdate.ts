import { onScopeDispose, ref, shallowRef } from 'vue'
import type { UpdateStatus } from '@/core/updateStatus'
import { useProjectStore } from '@/stores/project/projectStore'

export type UpdateController = ReturnType<typeof useUpdate>

/** The news of a newer version, and what the user can do about it. */
export function useUpdate() {
  const project = useProjectStore()
  const status = shallowRef<UpdateStatus>({ phase: 'idle' })
  const open = ref(false)
  let unsubscribe: (() => void) | null = null
  onScopeDispose(() => unsubscribe?.())

  function apply(next: UpdateStatus): void {
    status.value = next
    if (next.phase === 'available' || next.phase === 'ready') open.value = true
  }

  async function start(): Promise<void> {
    if (unsubscribe) return
    unsubscribe = api.update.onStatusChanged(apply)
    // A page that was loaded again has missed the event. Without an answer the next one will do.
    await api.update.getStatus().then(apply, () => {})
  }

  async function installNow(): Promise<void> {
    await api.update.install()
    // Else a later, ordinary close would install.
    if (!(await project.requestClose())) await api.update.cancelInstall()
  }

  async function openDownloadPage(): Promise<void> {
    await api.update.openDownloadPage()
    dismiss()
  }

  function dismiss(): void {
    open.value = false
  }

  return { status, open, start, download, installNow, openDownloadPage, dismiss }
}

function download(): Promise<void> {
  return api.update.download()
}
